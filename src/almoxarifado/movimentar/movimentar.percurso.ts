/*
 * Drives two browser journeys through the delivery of a pair of boots, sharing entregarUmaBota for
 * the form itself. The long one receives half a purchase, delivers one boot offline on a phone,
 * moves the clock two days on, reconnects, and then checks the stock, the single document and the
 * printed sheet. The short one saves the same delivery online and waits for the message with its
 * number.
 */
import { cortarRede, navegar, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Compra } from '@/financeiro/comprar/tipos'
import { saldoNoLocalETamanho } from '../saldos/saldo'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'

// Four minutes, since the wait for the queue to be sent may alone take up to one.
percurso.describe.configure({ timeout: 240_000 })

/**
 * Takes the last match in page order, so two buttons with the same name don't trip Playwright's
 * strict mode.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

/**
 * Expects the form for a new exit to be open already. The option clicks need exactly one match
 * each, so the typed text must leave a single person and a single item in the lists.
 */
async function entregarUmaBota(pagina: Page, quem: string) {
  await pagina.getByRole('combobox', { name: 'Pessoa' }).fill(quem)
  await pagina.getByRole('option', { name: quem }).click()
  await pagina.getByRole('combobox', { name: 'Buscar item' }).fill('bota de seg')
  await pagina.getByRole('option').click()
  // With force, Playwright skips its actionability checks, so the radio is marked even if another
  // element covers it.
  await pagina.getByRole('radio', { name: '41' }).check({ force: true })
  await botao(pagina, 'Assinar na tela').click()
  await riscar(pagina.getByLabel('Quadro para assinar'))
  await botao(pagina, 'Confirmar assinatura').click()
  await botao(pagina, 'Gravar a saída').click()
}

percurso(
  'chega meia compra de botas; a que se entrega sem sinal é um documento só, do dia em que saiu, e está assinada na ficha de EPI',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    const { banco } = servidor.meios
    const [suprimentos] = await banco.buscar(`${RAIZ}/usuarios`, {
      filtros: [['nome', '==', QUEM_ENTRA.operacoes.nome]],
    })
    // Has to come before anything done as 'operacoes' below, so that the receipt and the delivery
    // run under these permissions.
    await banco.atualizar(`${RAIZ}/usuarios/${suprimentos!.id}`, {
      grupoId: '',
      gruposIds: [],
      permissoes: { papeisExtras: ['Suprimentos'] },
    })
    const [bota] = await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`, {
      filtros: [['nome', '==', 'Bota de segurança']],
    })
    const guarda = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${QUEM_ENTRA.colaborador.funcionarioId}`))!
    // A function and not a value: each call reads the balance again, which lets the same
    // expression serve before and after a change.
    const noEstoque = async () => (await banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/${bota!.id}`))!
    const quantas = async () => saldoNoLocalETamanho(await noEstoque(), 'central', '41').saldo
    // The later checks are relative to this starting balance, so the journey doesn't depend on how
    // many boots the data begins with.
    const antes = await quantas()
    const custoAntes = (await noEstoque()).custoMedioCentavos!

    // The price is twice the current average cost, so the receipt has to pull the average up: from
    // 5000, boots entering at 10000 give an average somewhere between the two.
    const pedido: Omit<Compra, 'id'> = {
      numero: 'PC-DO-PERCURSO',
      estado: 'pedido',
      cotacoes: [],
      recebimentos: [],
      itens: [
        {
          id: 'bota',
          descricao: 'Bota de segurança',
          quantidade: 20,
          precoUnitarioCentavos: custoAntes * 2,
          almoxItemId: bota!.id,
          almoxTamanho: '41',
        },
      ],
    }
    await banco.gravar(`${RAIZ}/compras/botas`, pedido)
    const nuvem = await nuvemDe('operacoes')
    // Receives 10 of the 20 ordered. entregasVistas is 0 because the purchase was written with no
    // receipts.
    await noServidor<typeof import('@/financeiro/comprar/servidor/compraAcao.funcao')>('compraAcao', { nuvem })({
      acao: 'receber',
      compraId: 'botas',
      notaFiscal: '4471',
      entregasVistas: 0,
      linhas: [{ itemId: 'bota', quantidade: 10 }],
    })
    expect(await quantas()).toBe(antes + 10)
    expect((await noEstoque()).custoMedioCentavos).toBeGreaterThan(custoAntes)

    const celular = await abrir('operacoes', '/app/almoxarifado?aba=saidas', { ...CELULAR, ...ABRE_SEM_REDE })
    // Waits for the received invoice to show before the network is cut, so the page has loaded its
    // list by then.
    await expect(celular.getByText('NF 4471')).toBeVisible()
    await cortarRede(celular)
    await botao(celular, 'Novo documento').click()
    await celular.getByRole('menuitem', { name: 'Nova saída' }).click()
    await entregarUmaBota(celular, guarda.nome)
    await expect(celular.getByText('1 documento espera a internet.')).toBeVisible()

    // Taken before the clock moves, because the document must keep the day of the delivery and not
    // the day it was sent.
    const dia = diaNoFuso(servidor.agora())
    await irPara(`${somarDias(dia, 2)} 09:00`)
    // Reloads while still offline: the label can then come just from what the device has kept.
    await celular.reload()
    await expect(celular.getByText(`Nova saída · ${guarda.nome} · 1 item · 1 unidade`)).toBeVisible()
    await celular.context().setOffline(false)
    await celular.getByText('1 documento enviado ao almoxarifado.').waitFor({ timeout: 60_000 })

    // Ten came in and one went out: antes + 10 - 1.
    expect(await quantas()).toBe(antes + 9)
    // The range is open at the end, so a second copy dated on the day of sending would be caught
    // too and break the length check.
    const saidas = await banco.buscar<DocumentoDoAlmoxarifado>(`${RAIZ}/almox_documentos`, {
      filtros: [
        ['destino.funcionarioId', '==', guarda.id],
        ['quando', '>=', dia],
      ],
    })
    expect(saidas).toHaveLength(1)
    expect(saidas[0]).toMatchObject({ tipo: 'saida', assinatura: { nome: guarda.nome, doDestinatario: true } })
    expect(saidas[0]!.quando.slice(0, 10)).toBe(dia)

    await navegar(celular, `/app/almoxarifado?aba=epi&pessoa=${guarda.id}`)
    await botao(celular, 'Imprimir a ficha').click()
    // The sheet is drawn inside an iframe, so its rows are sought there, by the number read from
    // the database.
    const entrega = celular.frameLocator('iframe').getByRole('row').filter({ hasText: saidas[0]!.numero })
    await expect(entrega).toContainText(bota!.epi!.ca!)
    await expect(entrega.getByAltText('assinatura')).toBeVisible()
  },
)

// The online counterpart: the network stays on, so the form has to answer with the saved number
// and not with the queue notice.
percurso('a saída lançada no painel abre dizendo o número com que ficou', async ({ abrir, servidor }) => {
  const guarda = await servidor.meios.banco.ler<Funcionario>(
    `${RAIZ}/funcionarios/${QUEM_ENTRA.colaborador.funcionarioId}`,
  )
  const mesa = await abrir('admin', '/app/almoxarifado')
  await botao(mesa, 'Nova saída').click()
  await entregarUmaBota(mesa, guarda!.nome)
  await expect(mesa.getByText(/^Gravado com o número/)).toBeVisible()
})
