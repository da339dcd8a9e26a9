/*
 * Walks through the life of a night in a real browser, in three independent journeys: creating it,
 * closing and signing it, and paying the people who worked. The screens are driven as a user
 * would, while the test database prepares the starting state and confirms what was really written.
 * Several accounts open the same night, so the journeys also check what each may see and how one
 * page reacts to another's work. Dates derive from the server's clock, and the steps inside a
 * journey depend on the ones before them.
 */
import { escolher, navegar, noPrimeiroPedido, perderAResposta } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Locator, type Page } from '@playwright/test'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { assinarPelaCasa } from '../termo/paraPercursos'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

/**
 * Narrows the list through the search box, then picks the card showing that date. The returned
 * locator is resolved again at each use, so it survives a redrawn card. Two nights on the same
 * date would both match, and a click would fail.
 */
async function acharNoite(pagina: Page, data: string): Promise<Locator> {
  await pagina.getByPlaceholder('Buscar no período: casa, nome ou data...').fill(diaBr(data))
  return pagina.getByRole('article').filter({ hasText: diaBr(data) })
}

/**
 * `exact` matters because a plain name matches by substring and would also accept a button such as
 * "Salvar evento".
 */
const salvar = (pagina: Page) => pagina.getByRole('button', { name: 'Salvar', exact: true }).click()

// The records are created in the order they depend on each other: the contractor, then the house
// and the price that refer to it, then the event held in that house.
percurso(
  'uma noite em duas datas, com preço e gente reservada; a operação trabalha nela sem ver um valor',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const admin = await abrir('admin', '/app/eventos-clientes')
    await admin.getByRole('button', { name: 'Novo contratante' }).click()
    await admin.getByLabel(/^Casa ou produtora/).fill('Produtora Nova')
    await salvar(admin)
    await expect(admin.getByRole('row', { name: 'Produtora Nova' })).toBeVisible()

    await navegar(admin, '/app/eventos-locais')
    await admin.getByRole('button', { name: 'Nova casa' }).click()
    await admin.getByLabel(/^Nome/).fill('Cais 9')
    await escolher(admin, 'Contratante', 'Produtora Nova')
    // Both numbers use decimal commas, so only the semicolon can separate latitude from longitude.
    await admin.getByLabel('Coordenadas copiadas de um mapa').fill('-22,97012; -43,18244')
    await salvar(admin)
    await expect(admin.getByRole('row', { name: 'Cais 9' })).toBeVisible()

    await navegar(admin, '/app/eventos-precos')
    await admin.getByRole('button', { name: 'Novo preço' }).click()
    await escolher(admin, 'Função', 'Recepcionista')
    // The digits are typed as centavos: 17000 is R$ 170,00 and 26000 is R$ 260,00. The same
    // integers are expected in the stored values at the end.
    await admin.getByLabel(/^Quanto se paga/).fill('17000')
    await admin.getByLabel(/^Quanto se cobra/).fill('26000')
    await escolher(admin, 'Contratante', 'Produtora Nova')
    await salvar(admin)
    await expect(admin.getByRole('dialog')).toBeHidden()

    // The day comes from the server's clock in the app's time zone, not from the machine running
    // the test. `sexta` and `sabado` are simply three and four days ahead, whatever weekdays those
    // are: from 2026-03-10 they are the 13th and the 14th.
    const hoje = diaNoFuso(servidor.agora())
    const sexta = somarDias(hoje, 3)
    const sabado = somarDias(hoje, 4)
    await navegar(admin, '/app/eventos')
    await admin.getByRole('button', { name: 'Novo evento' }).click()
    await escolher(admin, 'Local', 'Cais 9')
    await admin.getByLabel(/^Data/).fill(diaBr(sexta))
    await admin.getByRole('button', { name: 'Criar também em outra data' }).click()
    await admin.getByRole('textbox', { name: 'Outra data 1' }).fill(diaBr(sabado))
    await admin.getByLabel('Vagas: Recepcionista').first().fill('2')
    await admin.getByRole('combobox', { name: 'Reservar vaga de Recepcionista' }).click()
    const opcao = admin.getByRole('option').first()
    // The first line of the option is kept as the person's name, to be compared with the saved
    // schedule. It has to be read before the click, while the option is still on screen.
    const reservada = (await opcao.innerText()).split('\n')[0]!
    await opcao.click()
    // A resposta perde-se depois de tudo gravado: tentar de novo não cria as mesmas noites outra vez.
    await noPrimeiroPedido(admin, '**/gravarEvento', perderAResposta)
    await admin.getByRole('button', { name: 'Criar evento' }).click()
    await expect(admin.getByText(/^Sem conexão/)).toBeVisible()
    // The second click repeats the request with the form untouched, as a user would after a
    // connection error.
    await admin.getByRole('button', { name: 'Criar evento' }).click()
    await expect(admin.getByText(/^2 eventos criados/)).toBeVisible()
    const noites = (await banco.buscar(`${RAIZ}/eventos`, { filtros: [['localNome', '==', 'Cais 9']] })) as Evento[]
    // ISO dates sort as text in calendar order. Comparing the whole list also catches repetition:
    // had the retry written again, there would be four dates instead of two.
    expect(noites.map(({ data }) => data).sort()).toEqual([sexta, sabado])
    for (const { escalados } of noites)
      expect(escalados).toMatchObject([{ nome: reservada, confirmacao: 'confirmado', reservado: true }])

    const operacao = await abrir('operacoes', '/app/eventos')
    const cartao = operacao.getByRole('article', { name: 'Cais 9' }).first()
    // Waiting for the card comes first, because the negative check below would pass at once on a
    // page that has not loaded yet.
    await expect(cartao).toBeVisible()
    await expect(operacao.locator('main')).not.toContainText('R$')
    await cartao.getByRole('button', { name: /^Editar/ }).click()
    await expect(operacao.getByText('2 × Recepcionista')).toBeVisible()
    await expect(operacao.getByRole('dialog')).not.toContainText('R$')
    await operacao.getByLabel('Observações internas').fill('Chegar pelo portão dos fundos')
    await operacao.getByRole('button', { name: 'Salvar evento' }).click()
    await expect(operacao.getByRole('dialog')).toBeHidden()
    const dinheiro = `${RAIZ}/eventos_valores/${noites[0]!.id}`
    // Reads the values document directly with the operations account, so the refusal is proved at
    // the database and not just by what the screen leaves out.
    await expect(lerDocumento(documentoPorCaminho((await nuvemDe('operacoes')).banco, dinheiro))).rejects.toMatchObject(
      { code: 'permission-denied' },
    )
    // Operations has just saved this night without seeing a price. The amounts must still be
    // there, which shows that the save did not erase what its author could not see.
    const valores = (await banco.ler(dinheiro)) as { vagas: unknown[] }
    expect(valores.vagas).toMatchObject([{ diariaCentavos: 17000, cobradoCentavos: 26000 }])
  },
)

// Closing, signing, annulling and reactivating act on the same night, so the order of the steps is
// the subject of the test.
percurso(
  'a noite fecha com uma saída justificada, a casa assina pelo celular, e só a anulação deixa mexer de novo',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const hoje = diaNoFuso(servidor.agora())
    // Relies on the test data having a night two days before today; without one, `aberta` is
    // undefined and the next query fails.
    const aberta = (
      (await banco.buscar(`${RAIZ}/eventos`, { filtros: [['data', '==', somarDias(hoje, -2)]] })) as Evento[]
    )[0]!
    const presencas = (await banco.buscar(`${RAIZ}/eventos_presencas`, {
      filtros: [['eventoId', '==', aberta.id]],
    })) as PresencaDeEvento[]
    // Uma pessoa foi embora sem passar pelo tablet.
    const semSaida = presencas.map(({ saidaEm }, i) => (i === 0 ? null : (saidaEm ?? `${hoje}T07:00:00.000Z`)))
    // The first presence loses its exit, which is what calls for the justification when closing.
    // The others keep theirs or receive 07:00 UTC today: exits of [a, none, c] become [null,
    // 07:00, c].
    for (const [i, { id }] of presencas.entries())
      await banco.atualizar(`${RAIZ}/eventos_presencas/${id}`, { saidaEm: semSaida[i] })

    // Quem se ofereceu e ficou de fora recebe uma resposta, se a empresa escolheu dá-la.
    const deFora = ((await banco.buscar(`${RAIZ}/prestadores`)) as Prestador[]).find(
      ({ id, telefone }) => telefone && !aberta.escalados.some(({ prestadorId }) => prestadorId === id),
    )!
    const disponivel = { prestadorId: deFora.id, nome: deFora.nome, funcao: 'Recepcionista', em: '' }
    await banco.atualizar(`${RAIZ}/eventos/${aberta.id}`, { disponiveis: [disponivel] })
    await banco.atualizar(`${RAIZ}/config/eventos`, { avisarQuemSeOfereceu: true })

    const pagina = await abrir('admin', '/app/eventos')
    const cartao = await acharNoite(pagina, aberta.data)
    await cartao.getByRole('button', { name: 'Equipe' }).click()
    const aviso = pagina.getByRole('link', { name: `Avisar que não foi escalado: ${deFora.nome}` })
    // Only the address of the link is checked; it is never followed, so no message goes out.
    await expect(aviso).toHaveAttribute('href', /text=.*Obrigado/)
    await pagina.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()
    await cartao.getByRole('button', { name: /^Mais ações/ }).click()
    await pagina.getByRole('menuitem', { name: 'Encerrar', exact: true }).click()
    await pagina.getByLabel(/^Justificativa das saídas/).fill('Foi liberado pela casa antes do fim')
    await pagina.getByLabel(/^Motivo do encerramento/).fill('Fim do show')
    await pagina.getByRole('button', { name: 'Encerrar evento' }).click()
    await expect(pagina.getByRole('dialog')).toBeHidden()

    const acaoDoTermo = noServidor<typeof import('../termo/servidor/acaoDoTermo.funcao')>('acaoDoTermo', {
      nuvem: await nuvemDe('operacoes'),
    })
    const { token } = await acaoDoTermo({ eventoId: aberta.id, pedido: { acao: 'linkDaCasa' } })
    // Opened before the house signs and not reloaded afterwards, so this page starts from the
    // unsigned state.
    const coordenador = await abrir('operacoes', `/app/eventos-campo?noite=${aberta.id}&parte=termo`, CELULAR)
    await expect(coordenador.getByText('A casa ainda não assinou.')).toBeVisible()
    const casa = await abrir('ninguem', `/termo/demonstracao/${aberta.id}/${token}`, CELULAR)
    await assinarPelaCasa(casa)
    // A tela é de antes da assinatura, e o papel não.
    await coordenador.getByRole('button', { name: 'Imprimir' }).click()
    await expect(coordenador.frameLocator('iframe').getByText('Rita Lopes')).toBeVisible()
    const assinado = (await banco.ler(`${RAIZ}/eventos/${aberta.id}`)) as Evento
    expect(assinado.assinaturaLocal).toMatchObject({ nome: 'Rita Lopes', hash: expect.any(String) })
    // Reads the term again after the signature and expects the hash stored with it, so the text
    // that was signed and the text now served must be the same.
    const lido = await acaoDoTermo({ eventoId: aberta.id, pedido: { acao: 'ler' } })
    expect(lido.termo!.hash).toBe(assinado.assinaturaLocal!.hash)

    await cartao.getByRole('button', { name: 'Termo' }).click()
    const termo = pagina.getByRole('dialog', { name: 'Termo de execução' })
    // Shows that the office can still open its own signing form after the house has signed. The
    // window is closed without signing.
    await termo.getByRole('button', { name: 'Assinar agora' }).click()
    await expect(termo.getByLabel('Nome completo de quem assina')).toBeVisible()
    await termo.getByRole('button', { name: 'Fechar' }).click()

    await cartao.getByRole('button', { name: /^Mais ações/ }).click()
    await pagina.getByRole('menuitem', { name: 'Reativar' }).click()
    await pagina.getByLabel(/^Motivo/).fill('Faltou uma pessoa')
    await pagina
      .getByRole('dialog')
      .getByRole('button', { name: /^Reativar/ })
      .click()
    // With the house's signature in place, reactivation must be refused with an alert inside the
    // window, which stays open until Escape.
    await expect(pagina.getByRole('dialog').getByRole('alert')).toBeVisible()
    await pagina.keyboard.press('Escape')

    // The way back has its own order: the signature is annulled, the invoice is cancelled, and
    // only then is the night reactivated.
    await acaoDoTermo({ eventoId: aberta.id, pedido: { acao: 'anularDaCasa', motivo: 'Nome de outra pessoa' } })
    const reativar = noServidor<typeof import('../encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento', {
      nuvem: await nuvemDe('admin'),
    })
    // A assinatura emitiu a fatura da noite.
    const fatura = () =>
      banco.buscar(`${RAIZ}/eventos_faturas`, { filtros: [['eventoIds', 'array-contains', aberta.id]] })
    // Polls because the invoice may appear some time after the signature. A single early read
    // could return an empty list, and the `[0]!` used for cancelling would then fail.
    await expect.poll(fatura).toHaveLength(1)
    const cancelar = noServidor<typeof import('../faturas/servidor/faturaDoEvento.funcao')>('faturaDoEvento', {
      nuvem: await nuvemDe('admin'),
    })
    await cancelar({ acao: 'cancelar', faturaId: (await fatura())[0]!.id })
    await reativar({ eventoId: aberta.id, pedido: { acao: 'reativar', motivo: 'Faltou uma pessoa' } })
    // `?? null` accepts both a field that was removed and one stored as null.
    expect(((await banco.ler(`${RAIZ}/eventos/${aberta.id}`)) as Evento).encerradoEm ?? null).toBeNull()
  },
)

// Two accounts open the same payment before either generates the file, so the second page has to
// deal with work already done by the first.
percurso(
  'as diárias de uma noite saem num arquivo só, e a chave trocada há pouco pede uma confirmação',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const hoje = diaNoFuso(servidor.agora())
    // Takes the latest closed night of the past week. The comparison is strict: if today is
    // 2026-03-14, the limit is the 7th and the earliest accepted date is the 8th.
    const noite = ((await banco.buscar(`${RAIZ}/eventos`)) as Evento[])
      .filter(({ status, data }) => status === 'Encerrado' && data > somarDias(hoje, -7))
      .sort((a, b) => b.data.localeCompare(a.data))[0]!
    const presencas = (await banco.buscar(`${RAIZ}/eventos_presencas`, {
      filtros: [['eventoId', '==', noite.id]],
    })) as PresencaDeEvento[]
    // Everyone receives an exit and a Pix key, so that all the presences enter the remittance and
    // the count on screen equals `presencas.length`. The key is marked as changed seven days
    // before the server's clock, recent enough to require the extra confirmation.
    for (const { id, prestadorId } of presencas) {
      await banco.atualizar(`${RAIZ}/eventos_presencas/${id}`, { saidaEm: `${hoje}T07:00:00.000Z` })
      const { cpf } = (await banco.ler(`${RAIZ}/prestadores/${prestadorId}`)) as Prestador
      await banco.atualizar(`${RAIZ}/prestadores/${prestadorId}`, {
        pixTipo: 'cpf',
        pixChave: cpf,
        pixAlteradoPeloLink: { em: new Date(servidor.agora() - 7 * 86_400_000).toISOString() },
      })
    }
    const abrirPagamento = async (quem: string) => {
      const pagina = await abrir(quem, '/app/eventos')
      const cartao = await acharNoite(pagina, noite.data)
      await cartao.getByRole('button', { name: /^Mais ações/ }).click()
      await pagina.getByRole('menuitem', { name: 'Pagar as diárias' }).click()
      // Waiting for the full count ensures that each page has loaded its payable list before the
      // other one acts.
      await expect(pagina.getByText(`Entram na remessa: ${presencas.length} diária(s)`)).toBeVisible()
      return pagina
    }
    const uma = await abrirPagamento('financeiro')
    const outra = await abrirPagamento('admin')
    // The first click only raises the warning about recently changed keys; the second accepts it
    // and generates the file.
    const gerar = async (pagina: Page) => {
      await pagina.getByRole('button', { name: 'Gerar a remessa', exact: true }).click()
      await pagina.getByRole('button', { name: 'Gerar a remessa assim mesmo' }).click()
    }
    // The wait starts before the click, and is awaited later, because a download that began
    // earlier would be missed.
    const descida = uma.waitForEvent('download')
    await gerar(uma)
    expect((await descida).suggestedFilename()).toMatch(/\.rem$/)
    await expect(uma.getByText(/^Remessa gerada:/)).toBeVisible()
    // The other page drops to zero without a reload, so it must follow the payment made elsewhere.
    await expect(outra.getByText('Entram na remessa: 0 diária(s)')).toBeVisible()
    await outra.getByRole('button', { name: 'Gerar a remessa', exact: true }).click()
    await expect(outra.getByText('Ninguém elegível para pagamento neste evento.')).toBeVisible()
    // The final count proves that the attempt from the second page left no extra remittance
    // behind.
    expect(await banco.contar(`${RAIZ}/eventos_remessas`, { filtros: [['eventoId', '==', noite.id]] })).toBe(1)
  },
)
