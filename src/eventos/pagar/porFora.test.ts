/*
 * Tests payments made outside the bank file, from the server function through to presences,
 * remittances, the books and a cash box. The tests store their own presences, pay them as Admin
 * and read the database back; the 'voltou' repair then returns money already marked as paid. They
 * share one organisation, and the last test switches the INSS discount on, so it must stay after
 * those that expect full rates.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { lerTitulosDosEventos } from '../livros/servidor/lerTitulosDosEventos'
import { CONFIG_DO_RECIBO } from '../recibo/chaveDoRecibo'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const NOITE = '2026-03-14'
const DIA = '2026-03-16'
const [admin, financeiro] = await Promise.all([abrirPagina(servidor, 'Admin'), abrirPagina(servidor, 'Financeiro')])
afterAll(() => servidor.fechar())

const pagar = (de = admin) =>
  noServidor<typeof import('./servidor/pagarDiariasPorFora.funcao')>('pagarDiariasPorFora', { nuvem: de.nuvem })
const reparar = noServidor<typeof import('../remessas/servidor/acaoDaRemessa.funcao')>('acaoDaRemessa', {
  nuvem: admin.nuvem,
})
const diaria = async (id: string) => (await banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/${id}`))!
/**
 * By default a pending night of R$ 150,00 with its exit recorded; the id doubles as person and
 * name unless overridden.
 */
const guardar = (id: string, mais: Partial<PresencaDeEvento> = {}) =>
  banco.gravar(`${RAIZ}/eventos_presencas/${id}`, {
    eventoId: 'n',
    localId: 'l',
    localNome: 'Arena',
    data: NOITE,
    prestadorId: id,
    prestadorNome: id,
    diariaCentavos: 15_000,
    saidaEm: `${NOITE}T08:00:00.000Z`,
    pagamento: 'pendente',
    ...mais,
  })
/**
 * Reduces the March 2026 expenses to the paid ones, as name, cents and payment day, so a duplicate
 * or a wrong day shows at once.
 */
const pagasNosLivros = async () => {
  const { despesas } = await lerTitulosDosEventos(banco, 'alfa', { de: '2026-03', ate: '2026-03' }, hoje())
  return despesas.flatMap(um => (um.status === 'Pago' ? [[um.fornecedorNome, um.valorCentavos, um.dataPagamento]] : []))
}
const motivo = 'Pix pelo celular'

beforeAll(async () => {
  // The requests name no paying company; this one's CNPJ is the one expected on the remittance.
  await banco.gravar(`${RAIZ}/empresas/e1`, { nome: 'Alfa', cnpj: '11222333000181' })
  await banco.gravar(`${RAIZ}/eventos/n`, { localNome: 'Arena', localId: 'l', data: NOITE, status: 'Encerrado' })
})

test('a diária paga por fora sai da fila e entra uma vez nos livros, no dia em que o dinheiro saiu', async () => {
  await Promise.all([guardar('ana'), guardar('rui'), guardar('bia', { saidaEm: null })])
  const pedido = { presencaIds: ['ana', 'rui'], dia: DIA, motivo }
  // Each row spoils one thing: a day before the night of the 14th, a future day, an empty reason,
  // and a presence without exit, which refuses the whole request, ana included.
  for (const [mais, frase] of [
    [{ dia: '2026-03-13' }, 'não pode ser de antes dela'],
    [{ dia: '2099-01-01' }, 'ainda não chegou'],
    [{ motivo: '' }, 'Escreva como se pagou'],
    [{ presencaIds: ['ana', 'bia'] }, 'bia: sem saída registrada.'],
  ] as const)
    await expect(pagar()({ ...pedido, ...mais, presencaIds: [...(mais.presencaIds ?? ['ana'])] })).rejects.toThrow(
      frase,
    )
  await expect(pagar(financeiro)(pedido)).rejects.toMatchObject({ code: 'permission-denied' })

  // The same request sent twice at once must go through once, or both people would appear twice in
  // the books.
  const vezes = await Promise.allSettled([pagar()(pedido), pagar()(pedido)])
  expect(vezes.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect(await pagasNosLivros()).toEqual([
    ['ana', 15_000, DIA],
    ['rui', 15_000, DIA],
  ])
  const [remessa] = await banco.buscar<RemessaDeEvento>(`${RAIZ}/eventos_remessas`)
  expect(remessa).toMatchObject({
    semArquivo: true,
    status: 'paga',
    totalCentavos: 30_000,
    cnpjPagador: '11222333000181',
  })

  // Only ana's money came back, so her night is owed again while rui's payment stays in the books.
  await reparar({
    acao: 'reparar',
    reparo: 'voltou',
    remessaId: remessa!.id,
    etiquetas: ['ana'],
    motivo: 'chave errada',
  })
  expect(await diaria('ana')).toMatchObject({ pagamento: 'pendente', remessaId: null })
  expect(await pagasNosLivros()).toEqual([['rui', 15_000, DIA]])
})

test('paga em dinheiro, sai da gaveta; se o dinheiro volta, entra nela', async () => {
  await Promise.all([guardar('leo'), guardar('eva')])
  await banco.gravar(`${RAIZ}/contas_financeiras/gaveta`, { apelido: 'Gaveta', tipo: 'caixinha', empresaId: 'e1' })
  const abertura = {
    contaId: 'gaveta',
    tipo: 'abertura',
    valorCentavos: 40_000,
    dia: NOITE,
    em: `${NOITE}T08:00:00.000Z`,
  }
  await banco.gravar(`${RAIZ}/caixa_movimentos/abertura`, abertura)
  const contado = { tipo: 'contagem', valorCentavos: 0, contadoCentavos: 40_000, esperadoCentavos: 40_000 }
  const contagem = { ...abertura, ...contado, dia: '2026-03-17', em: '2026-03-17T08:00:00.000Z' }
  await banco.gravar(`${RAIZ}/caixa_movimentos/contagem`, contagem)
  const saldo = async () =>
    (await banco.ler<ContaFinanceira>(`${RAIZ}/contas_financeiras/gaveta`))!.saldo?.valorCentavos
  // The payment is dated the 16th and the box was counted on the 17th, so that count no longer
  // holds and the reply asks for a new one.
  expect(await pagar()({ presencaIds: ['leo', 'eva'], dia: DIA, motivo: 'em dinheiro', caixaId: 'gaveta' })).toMatch(
    /^2 diárias pagas por fora · R\$\s300,00\. Este caixa foi contado em 17\/03\/2026, [^.]+\. Conte-o de novo\.$/,
  )
  // 40_000 at opening minus two rates of 15_000.
  expect(await saldo()).toBe(10_000)
  const { remessaId } = await diaria('leo')
  const etiquetas = ['leo', 'eva']
  await reparar({ acao: 'reparar', reparo: 'voltou', remessaId: remessaId!, etiquetas, motivo: 'não foi entregue' })
  expect([await saldo(), (await diaria('leo')).pagamento]).toEqual([40_000, 'pendente'])
})

test('quem cancela ou corrige a noite que ainda se devia ouve o INSS que faltou no que já se pagou; a diária seguinte leva-o', async () => {
  await banco.mesclar(RAIZ, { centralContador: { acesso: true } })
  await banco.gravar(`${RAIZ}/config/${CONFIG_DO_RECIBO}`, { ligada: true })
  await banco.gravar(`${RAIZ}/eventos/antes`, {
    localNome: 'Arena',
    localId: 'l',
    data: '2026-03-02',
    status: 'Planejado',
  })
  const daIvo = { prestadorId: 'ivo', prestadorNome: 'Ivo Reis', diariaCentavos: 100_000 }
  // This large night is in the same month and still unpaid, yet it already weighs on the INSS of
  // Ivo's other nights.
  await guardar('grande', { ...daIvo, eventoId: 'antes', data: '2026-03-02', diariaCentavos: 800_000 })
  await guardar('paga', daIvo)
  await guardar('seguinte', { ...daIvo, data: '2026-03-15' })
  await pagar()({ presencaIds: ['paga'], dia: DIA, motivo })
  const descontoDe = async (id: string) => {
    const { remessaId } = await diaria(id)
    return (await banco.ler<RemessaDeEvento>(`${RAIZ}/eventos_remessas/${remessaId}`))?.recibo?.porPresenca[id]
      ?.descontoCentavos
  }
  // At 11%, the 800_000 night takes 88_000 of the month's limit and leaves 5_231 here, instead of
  // the 11_000 that 100_000 would otherwise pay.
  expect(await descontoDe('paga')).toBe(5_231)

  const corrigir = noServidor<typeof import('./servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', {
    nuvem: admin.nuvem,
  })
  const corrigida = (diariaCentavos: number) =>
    corrigir({ acao: 'corrigir', presencaId: 'grande', diariaCentavos, motivo: 'Era outra' })
  // A seguinte enche o teto sozinha.
  expect(await corrigida(700_000)).not.toContain('Faltou descontar')
  // Lowering the large night to 700_000 frees 11_000, which 'seguinte' uses up. At 650_000 it
  // frees 16_500: 'seguinte' takes 11_000 and the other 5_500 are missing from what was paid.
  expect(await corrigida(650_000)).toMatch(/Faltou descontar INSS do que já se pagou a Ivo \(03\/2026, R\$\s55,00\)/)
  const agir = noServidor<typeof import('../encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento', {
    nuvem: admin.nuvem,
  })
  const cancelado = await agir({ eventoId: 'antes', pedido: { acao: 'cancelar', motivo: 'Choveu' } })
  // With the large night gone, the paid one owed its full 11_000: 11_000 − 5_231 = 5_769.
  expect(cancelado).toMatch(/Faltou descontar INSS do que já se pagou a Ivo \(03\/2026, R\$\s57,69\)/)
  await pagar()({ presencaIds: ['seguinte'], dia: DIA, motivo })
  // Its own 11_000 plus the 5_769 missing from the earlier payment.
  expect(await descontoDe('seguinte')).toBe(11_000 + 5_769)

  // Se o dinheiro da primeira volta, o que a seguinte levou por ela não se desconta outra vez.
  const { remessaId } = await diaria('paga')
  await reparar({
    acao: 'reparar',
    reparo: 'voltou',
    remessaId: remessaId!,
    etiquetas: ['paga'],
    motivo: 'chave errada',
  })
  await pagar()({ presencaIds: ['paga'], dia: DIA, motivo })
  // 11% of the two nights, 200_000 in all, is 22_000. As 'seguinte' already carried 16_769, the
  // second payment of 'paga' withholds 5_231 again.
  expect((await descontoDe('paga'))! + (await descontoDe('seguinte'))!).toBe(22_000)
})
