/*
 * Walks one count through three browser sessions against a real database. Operations counts the
 * cloths, two of them then leave the shelf, human resources counts the caps one short and sends
 * the count for approval, and the administrator concludes it. Balances are read from the database
 * between the steps, to show that waiting for approval moves nothing and that concluding applies
 * the difference without undoing the withdrawal.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { saldoDoItem } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'

percurso.describe.configure({ timeout: 240_000 })

/**
 * `exact` keeps "Enviar" from matching "Enviar para aprovação", and `last` takes the latest match
 * in document order, which matters when a confirmation repeats a label already on the page.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

percurso(
  'dois contam enquanto o material sai; um terceiro decide, e o saldo é o que está na prateleira',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const itemDeNome = async (nome: string) =>
      (await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, { filtros: [['nome', '==', nome]] }))[0]!
    const pano = await itemDeNome('Pano de chão')
    const bone = await itemDeNome('Boné com a marca da empresa')
    // Read from the database and not from the screen, for the `central` location alone.
    const quantos = async ({ id }: ItemDoAlmoxarifado) =>
      saldoDoItem(await banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/${id}`), 'central').saldo
    const panos = await quantos(pano)
    const bones = await quantos(bone)

    const operacoes = await abrir('operacoes', '/app/almoxarifado?aba=inventario')
    await botao(operacoes, 'Nova contagem').click()
    await operacoes.getByRole('radio', { name: 'Alguns itens' }).click()
    for (const { nome } of [pano, bone]) {
      await operacoes.getByRole('combobox', { name: 'Buscar item' }).fill(nome)
      await operacoes.getByRole('option', { name: nome }).click()
    }
    await botao(operacoes, 'Começar').click()
    const contado = (pagina: Page, { nome }: ItemDoAlmoxarifado) =>
      pagina.getByRole('textbox', { name: `Contado de ${nome}` })
    await contado(operacoes, pano).fill(String(panos))
    await expect(operacoes.getByText('1 de 2 contadas')).toBeVisible()

    // Já contados, dois panos saem.
    const nuvem = await nuvemDe('financeiro')
    // Calls the server function directly with the finance user's session, so the two open counting
    // pages are not involved. The new UUID makes this a distinct document on each run.
    await noServidor<typeof import('../servidor/almoxarifadoAcao.funcao')>('almoxarifadoAcao', { nuvem })({
      acao: 'documento',
      documento: {
        tipo: 'saida',
        localId: 'central',
        chaveIdempotencia: crypto.randomUUID(),
        localDestinoId: null,
        destino: { tipo: 'setor', nome: 'Recepção' },
        motivo: null,
        observacao: null,
        fornecedorId: null,
        notaFiscal: null,
        orientacaoPor: null,
        linhas: [{ itemId: pano.id, tamanho: null, quantidade: 2 }],
      },
    })

    // The screen does not hand over the new count's id, so the most recent one by `quando` is
    // taken as the one just opened.
    const [contagem] = await banco.buscar<ContagemDoAlmoxarifado>(`${RAIZ}/almox_contagens`, {
      ordem: [['quando', 'desc']],
      limite: 1,
    })
    // O número digitado sobe numa pausa.
    const contadas = async () => {
      const { linhas } = (await banco.ler<ContagemDoAlmoxarifado>(`${RAIZ}/almox_contagens/${contagem!.id}`))!
      return linhas.filter(({ contado }) => typeof contado === 'number')
    }
    // Human resources must not open the count before the first number has reached the server,
    // otherwise both lines could still be blank there.
    await expect.poll(contadas).toHaveLength(1)
    const endereco = `/app/almoxarifado?aba=inventario&cont=${contagem!.id}`
    const rh = await abrir('rh', endereco)
    await contado(rh, bone).fill(String(bones - 1))
    await botao(rh, 'Enviar para aprovação').click()
    await botao(rh, 'Enviar').click()
    await expect(rh.getByText(`Contagem ${contagem!.numero} enviada para aprovação.`)).toBeVisible()
    // Quem contou já não muda nada, e nada se ajustou ainda.
    await expect(contado(operacoes, pano)).toHaveCount(0)
    // The cloths dropped by 2 through the withdrawal; the missing cap has not touched its balance
    // yet.
    expect([await quantos(pano), await quantos(bone)]).toEqual([panos - 2, bones])

    const admin = await abrir('admin', '/app')
    await navegar(admin, endereco)
    // The text uses the minus sign that `comSinal` writes, so a plain hyphen here would not match.
    await expect(admin.getByRole('row', { name: bone.nome })).toContainText('−1')
    // The cloths were counted before the withdrawal and matched the balance of that moment, so
    // leaving afterwards is no divergence.
    await expect(admin.getByRole('row', { name: pano.nome })).toHaveCount(0)
    await botao(admin, 'Concluir a contagem').click()
    await botao(admin, 'Concluir').click()
    await expect(admin.getByText(/Contagem concluída — ajuste .* com 1 diferença/)).toBeVisible()
    // With 40 cloths at the start, the balance ends at 38 and not back at the 40 that was typed.
    // The caps go down by the one found missing.
    expect([await quantos(pano), await quantos(bone)]).toEqual([panos - 2, bones - 1])
  },
)
