/*
 * Exercises the closing of the 13º through the same callable functions and client writes that the
 * app uses, against a test server opened once and shared by the tests. Each test seeds its own
 * companies and employees directly in the database, signs in with a role, and closes with the
 * totals the user is supposed to have seen. The server works the totals out again and refuses when
 * they differ, so the expected amounts are part of each call. Reopening goes through the client,
 * where the access rules apply, while the assertions read the stored document and its lines on the
 * server side.
 */
import { atualizarDocumento, bancoDeDados, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { demonstrativosPagos } from '@/esocial/mes/demonstrativos'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import {
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  type ParcelaDoDecimo,
  type TotaisDoDecimo,
  totaisDoDecimo,
} from '@/folha/decimo/decimoFechado'
import { type CorpoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
/**
 * The type comes from `typeof import`, which is erased at run time: the function is reached by its
 * name, and the test never loads its module here.
 */
const chamar = noServidor<typeof import('./fecharDecimo.funcao')>('fecharDecimo')
const apurar = noServidor<typeof import('./apurarDecimo.funcao')>('apurarDecimo')

/**
 * Merges into the document instead of replacing it, so a later call may pass just the fields that
 * change, such as `situacao` alone in the dismissal test.
 */
const guardar = (caminho: string, dados: object) =>
  banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const gravado = (id: string) => lerComLinhas(banco, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, id)
/**
 * Goes through the client SDK, unlike `guardar`. That is why a forbidden change comes back as
 * `permission-denied`, and why a dotted key such as `totais.pessoas` reaches a nested field.
 */
const mudar = (id: string, mudanca: object) =>
  atualizarDocumento(documentoPorCaminho(bancoDeDados, `orgs/${AMBIENTE_DE_TESTE}`, 'decimos_fechados', id), {
    ...mudanca,
  })

/**
 * Calling it again for the same name updates that person. The contract fields return to their
 * defaults, including the salary of 200_000, unless `ficha`, which is spread last, overrides them.
 */
async function contratar(nome: string, empresaId: string, ficha = {}) {
  await guardar(`empresas/${empresaId}`, { nome: empresaId })
  const contrato = { vinculo: 'CLT - Prazo Indeterminado', admissao: '2020-01-01', salarioCentavos: 200_000 }
  await guardar(`funcionarios/${nome}`, { nome, empresaId, ...contrato, ...ficha })
}

/**
 * Totals of one person on R$ 2.000 with the full year: FGTS is 8% of 200_000 = 16_000, and the
 * first instalment is half, 100_000.
 */
const DE_UMA = { pessoas: 1, brutoCentavos: 200_000, fgtsCentavos: 16_000, primeiraParcelaCentavos: 100_000 }
/**
 * Fields not named in `vistos` fall back to `DE_UMA`, then to the totals of an empty list. An
 * annual closing must therefore override `primeiraParcelaCentavos` when nothing was paid before,
 * or the default 100_000 makes the totals differ.
 */
const fechar = (
  empresaId: string,
  parcela: ParcelaDoDecimo,
  vistos: Partial<TotaisDoDecimo> = {},
  escolhidos?: string[],
) =>
  chamar({
    escolhidos,
    ano: 2025,
    parcela,
    empresaId,
    pagamentoEm: parcela === 'anual' ? '2025-12-19' : '2025-11-28',
    totaisVistos: { ...totaisDoDecimo([]), ...DE_UMA, ...vistos },
  })

test('fecha uma vez, pelo que se viu, sem quem saiu nem estágio; só a reabertura com motivo deixa fechar de novo', async () => {
  await contratar('ana', 'norte')
  await contratar('saiu', 'norte', { desligamentoEm: '2025-12-31' })
  await contratar('estagia', 'norte', { vinculo: 'Estagiário' })
  await entrarNoTeste(servidor, 'Operacional')
  await expect(fechar('norte', 'primeira')).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(apurar({ ano: 2025, pessoas: ['ana'] })).rejects.toMatchObject({ code: 'permission-denied' })

  await entrarNoTeste(servidor, 'RH')
  await expect(fechar('norte', 'primeira', { primeiraParcelaCentavos: 1 })).rejects.toThrow('Os valores mudaram')
  // Both calls start before either finishes. The statuses are sorted because it does not matter
  // which one wins, only that exactly one does.
  const tentativas = await Promise.allSettled([fechar('norte', 'primeira'), fechar('norte', 'primeira')])
  expect(tentativas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])

  const id = '2025_primeira_norte'
  const reabertura = { situacao: 'reaberta', motivoReabertura: 'Errei' }
  // Seven characters long but four without the padding, and refused, while the five letters of
  // `Errei` pass below.
  await expect(mudar(id, { ...reabertura, motivoReabertura: 'Erro   ' })).rejects.toThrow('Escreva por que reabre')
  // Reopening may not carry a change to the totals in the same write.
  await expect(mudar(id, { ...reabertura, 'totais.pessoas': 9 })).rejects.toMatchObject({ code: 'permission-denied' })
  await mudar(id, reabertura)
  // The client can reopen but not close: going back to `fechada` takes the server function, which
  // checks the totals again.
  await expect(mudar(id, { situacao: 'fechada' })).rejects.toMatchObject({ code: 'permission-denied' })
  await contratar('ana', 'norte', { salarioCentavos: 260_000 })
  await expect(fechar('norte', 'primeira')).rejects.toThrow('Os valores mudaram')
  // With the first instalment reopened, the annual closing would not count what was already paid,
  // so it has to wait until that instalment is closed again.
  await expect(fechar('norte', 'anual')).rejects.toThrow('pagaria de novo o que ela pagou')
  // An empty `escolhidos` picks nobody to be recalculated, so ana keeps her line at 200_000 and
  // the old totals match. Leaving it out, as two calls above, brings in the new salary of 260_000
  // and the totals differ.
  await fechar('norte', 'primeira', {}, [])
  expect(await gravado(id)).toMatchObject({
    situacao: 'fechada',
    motivoReabertura: 'Errei',
    pagaDesde: '2025-11-28',
    // É por ele que a folha sabe o que um salário corrigido depois ainda deve.
    linhas: [{ nome: 'ana', salarioCentavos: 200_000 }],
  })
})

test('reaberta depois de paga, a parcela não esquece quem a recebeu e saiu em dezembro', async () => {
  await entrarNoTeste(servidor, 'RH')
  for (const nome of ['edu', 'fia']) await contratar(nome, 'vale')
  await fechar('vale', 'primeira', {
    pessoas: 2,
    brutoCentavos: 400_000,
    fgtsCentavos: 32_000,
    primeiraParcelaCentavos: 200_000,
  })
  // The payment was on 2025-11-28. Edu leaves after it and keeps his instalment; Fia's exit on
  // 2025-11-10 comes before it, so hers drops to zero.
  await contratar('edu', 'vale', { desligamentoEm: '2025-12-10' })
  await contratar('fia', 'vale', { desligamentoEm: '2025-11-10' })
  await mudar('2025_primeira_vale', { situacao: 'reaberta', motivoReabertura: 'A Fia já tinha saído' })
  // The default totals count one person, edu, although two lines are stored: fia's zeroed line
  // stays for the record of what she received.
  await fechar('vale', 'primeira')
  expect((await gravado('2025_primeira_vale'))?.linhas).toMatchObject([
    { nome: 'edu', primeiraParcelaCentavos: 100_000 },
    // Já não se lhe deve nada aqui, e o termo precisa de saber o que recebeu.
    { nome: 'fia', primeiraParcelaCentavos: 0, pagoAntes: [{ em: '2025-11-28', centavos: 100_000 }] },
  ])
})

test('quem sai enquanto o 13º se fecha não o recebe nele e no termo', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('nei', 'serra')
  const saida = { funcionarioId: 'nei', dtDeslig: '2025-12-15', confirmadaEm: '2999-01-01T00:00:00.000Z' }
  // The employee record has no exit date yet. The confirmed dismissal alone must take nei out of
  // the totals, and once it is undone the same call succeeds.
  await guardar('rescisoes/nei', { ...saida, situacao: 'confirmada', origem: { calculo: {} } })
  await expect(fechar('serra', 'primeira')).rejects.toThrow('Os valores mudaram')
  await guardar('rescisoes/nei', { situacao: 'desfeita' })
  await fechar('serra', 'primeira')
})

test('o aumento que a folha já acertou não se paga outra vez no 13º reaberto', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('gil', 'mar')
  // With no first instalment, the second pays it all: 200_000 − 15_723 of INSS = 184_277.
  await fechar('mar', 'anual', { primeiraParcelaCentavos: 0, inssCentavos: 15_723, segundaParcelaCentavos: 184_277 })
  await contratar('gil', 'mar', { salarioCentavos: 220_000 })
  // The 20_000 is the raise applied to the whole 13º: 220_000 − 200_000.
  const acerto = { funcionarioId: 'gil', natureza: 'decimoAnterior', valorCentavos: 20_000, origem: 'diferenca' }
  await guardar('lancamentos_previa/gil', {
    ...acerto,
    competencia: '2026-01',
    referencia: '2025-12',
    situacao: 'ativo',
  })
  await mudar('2025_anual_mar', { situacao: 'reaberta', motivoReabertura: 'As horas de dezembro' })
  // The refusal must hold both when everybody is recalculated and when gil is picked by hand.
  for (const escolhidos of [undefined, ['gil']])
    await expect(fechar('mar', 'anual', {}, escolhidos)).rejects.toThrow('já foi paga ou lançada')
  await guardar('lancamentos_previa/gil', { situacao: 'cancelado' })
  // Once the entry is cancelled the error changes: the call gets past the check for settled
  // differences and stops at the totals, which were left at their defaults on purpose.
  await expect(fechar('mar', 'anual', {}, ['gil'])).rejects.toThrow('Os valores mudaram')
})

test('a diferença paga em janeiro não leva para janeiro o 13º que se pagou em dezembro', async () => {
  await entrarNoTeste(servidor, 'RH')
  for (const nome of ['ivo', 'lia']) await contratar(nome, 'lago')
  // `quantos` is the INSS of both people together and `mais` the increase in gross pay. The first
  // closing has 2 × 15_723 = 31_446, which leaves 368_554 for the second instalment.
  const dos = (quantos: number, mais = 0) => ({
    pessoas: 2,
    brutoCentavos: 400_000 + mais,
    fgtsCentavos: 32_000 + mais * 0.08,
    primeiraParcelaCentavos: 0,
    inssCentavos: quantos,
    segundaParcelaCentavos: 400_000 + mais - quantos,
  })
  await fechar('lago', 'anual', dos(31_446))
  await contratar('lia', 'lago', { salarioCentavos: 210_000 })
  const reabertura = { situacao: 'reaberta', motivoReabertura: 'As horas de dezembro' }
  await mudar('2025_anual_lago', reabertura)
  // Lia's raise adds 10_000 of gross and 900 of INSS (32_346 − 31_446), so January owes her 9_100
  // net.
  const totaisVistos = { ...totaisDoDecimo([]), ...dos(32_346, 10_000) }
  await chamar({
    ano: 2025,
    parcela: 'anual',
    empresaId: 'lago',
    pagamentoEm: '2026-01-09',
    escolhidos: ['lia'],
    totaisVistos,
  })

  const decimos = [(await gravado('2025_anual_lago')) as DecimoFechado]
  // Takes just the first receipt of each person in the month and reduces it to name, payment date
  // and net amount.
  const pagosEm = (mes: string) =>
    [...demonstrativosPagos({ folhas: [], decimos, pessoas: new Map() }, mes)].map(([nome, [recibo]]) => [
      nome,
      recibo!.dtPgto,
      recibo!.liquidoCentavos,
    ])
  expect(pagosEm('2025-12')).toEqual([
    ['ivo', '2025-12-19', 184_277],
    ['lia', '2025-12-19', 184_277],
  ])
  expect(pagosEm('2026-01')).toEqual([['lia', '2026-01-09', 9_100]])
})

test('quem muda de empresa em dezembro não recebe a 1ª parcela de novo', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('bia', 'leste')
  await fechar('leste', 'primeira')
  await contratar('bia', 'oeste', { empresasAnteriores: [{ empresaId: 'leste', ate: '2025-11' }] })
  await mudar('2025_primeira_leste', { situacao: 'reaberta', motivoReabertura: 'Conferência' })
  await fechar('leste', 'primeira')
  await expect(fechar('oeste', 'primeira')).rejects.toThrow('Não há ninguém com 13º')
  // What leste paid is deducted at oeste: 200_000 − 100_000 − 15_723 = 84_277.
  await fechar('oeste', 'anual', { inssCentavos: 15_723, segundaParcelaCentavos: 84_277 })
  await expect(fechar('oeste', 'primeira')).rejects.toThrow('O 13º completo já está fechado')

  await contratar('leo', 'leste')
  await mudar('2025_primeira_leste', { situacao: 'reaberta', motivoReabertura: 'Faltava o Leo' })
  await fechar('leste', 'primeira', {
    pessoas: 2,
    brutoCentavos: 400_000,
    fgtsCentavos: 32_000,
    primeiraParcelaCentavos: 200_000,
  })
  // Arrays are compared by position: leo, who works there now, comes first, and bia, kept from the
  // earlier closing, comes after him.
  expect((await gravado('2025_primeira_leste'))?.linhas).toMatchObject([{ nome: 'leo' }, { nome: 'bia' }])
})

test('quem se transfere em janeiro recebe o 13º do ano que acabou da empresa em que estava', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('iva', 'nova', { empresasAnteriores: [{ empresaId: 'antiga', ate: '2025-12' }] })
  // `contratar` created just the company `nova`, so the former one has to be stored separately.
  await guardar('empresas/antiga', { nome: 'antiga' })
  await expect(fechar('nova', 'primeira')).rejects.toThrow('Não há ninguém com 13º')
  await fechar('antiga', 'primeira')
  await mudar('2025_primeira_antiga', { situacao: 'reaberta', motivoReabertura: 'Conferência' })
  await fechar('antiga', 'primeira')
})

test('o saldo sai numa folha só: a primeira que fechar depois do 13º', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('cris', 'sul')
  const resultado = async (competencia: string) => {
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
      competencia,
      empresaId: 'sul',
      hoje: '2026-03-10',
    })
    return calcularMesDeUmaVez(contexto).pessoas[0]!.r
  }
  // Lists every entry of the month, so an empty array proves that there was no deduction at all.
  const descontado = async (mes: string) => (await resultado(mes)).lancamentos.map(({ valorCentavos }) => valorCentavos)
  // Stores the payroll straight in the database with the result calculated at that moment, without
  // the closing function. The cast is needed because only the fields used here are filled in.
  async function fecharAFolha(competencia: string) {
    const folha = {
      competencia,
      empresaId: 'sul',
      linhas: [{ funcionarioId: 'cris', r: await resultado(competencia) }],
    }
    await banco.transacao(t =>
      gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, `${competencia}__sul`, folha as CorpoDaFolha),
    )
  }
  // The holiday advance equals the whole 13º, so nothing is left to absorb the INSS: 200_000 +
  // 15_723 − 200_000 = 15_723 to deduct later.
  await guardar('ferias/f', {
    funcionarioId: 'cris',
    inicio: '2025-07-01',
    status: 'Paga',
    valores: { adiantamento13Centavos: 200_000 },
  })
  await fecharAFolha('2025-12')
  await fechar('sul', 'anual', {
    primeiraParcelaCentavos: 200_000,
    inssCentavos: 15_723,
    aDescontarDepoisCentavos: 15_723,
  })

  // December was closed before the 13º and stays untouched; January, still open, takes the
  // balance. Once January is closed it keeps the deduction and February must not repeat it.
  expect([await descontado('2025-12'), await descontado('2026-01')]).toEqual([[], [15_723]])
  await fecharAFolha('2026-01')
  expect([await descontado('2026-01'), await descontado('2026-02')]).toEqual([[15_723], []])
})

test('o noturno do ano entra na média, e o servidor não fecha sem ela', async () => {
  await entrarNoTeste(servidor, 'RH')
  await contratar('dora', 'centro')
  // In Brasília time this is 22:00 to 05:00. Seven clock hours count as eight night hours of 52
  // min 30 s.
  for (const [tipo, data] of [
    ['entrada', '2025-06-11T01:00:00.000Z'],
    ['saida', '2025-06-11T08:00:00.000Z'],
  ])
    await guardar(`pontos/dora-${tipo}`, { funcionarioId: 'dora', tipo, data })
  const [dora] = await apurar({ ano: 2025, pessoas: ['dora'] })
  expect(dora?.avisos).not.toContain('')
  // Oito horas noturnas a 20% de R$ 2.000 ÷ 220, em doze meses.
  expect(dora?.entrada.mediaVariaveisCentavos).toBe(121)
  await expect(fechar('centro', 'primeira')).rejects.toThrow('Os valores mudaram')
  // The average of 121 enters every total: 8% of 200_121 rounds to 16_010, and half of it,
  // 100_060.5, rounds up to 100_061.
  await fechar('centro', 'primeira', { brutoCentavos: 200_121, fgtsCentavos: 16_010, primeiraParcelaCentavos: 100_061 })
})
