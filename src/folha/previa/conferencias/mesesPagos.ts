/*
 * Warns about what other months and payments already made leave unsettled: earlier months still
 * open, people left out of a closed month, advances reopened, and 13th-salary balances charged in
 * excess. Each exported function receives the context, and some also the month's people and
 * leavers, and returns the warnings to show. Money is compared in whole centavos and formatted
 * only for the text.
 */
import { empresaDeOrigem } from '@/cadastro/contrato/empresaDeOrigem'
import { mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { primeiroDiaDoAdiantamento } from '../../adiantamento/adiantamentosPagos'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { comAsLinhasLidas } from '../../calculo/registrosDaFolha'
import { itensDosLancamentos } from '../../calculo/resultado'
import { saldosDescontadosAMais } from '../../decimo/saldosDoDecimo'
import { mesesReabertosOuNuncaFechados } from '../../fechamento/mesesDaFolha'
import { porPagarNaReaberta } from '../../fechamento/planoDoFechamento'
import { folhaFechadaVigente } from '../../folhaFechada'
import { type Conferencia, type Conferencias, comONome } from './conferencia'

function mesesAbertos({ fechadas, competencia, empresaId }: ContextoDaFolha): string[] {
  // A closed month without a company counts for whichever one is being viewed, and a view without
  // a company takes them all.
  const daEmpresa = fechadas.filter(folha => !empresaId || !folha.empresaId || folha.empresaId === empresaId)
  const { reabertas, nuncaFechadas } = mesesReabertosOuNuncaFechados(daEmpresa, competencia)
  // Sorted before mesBr, while the text still begins with the year: 2025-12 comes before 2026-01.
  return [...reabertas, ...nuncaFechadas].sort().map(mesBr)
}

/** A ficha cadastrada, ou o desligamento desfeito, depois de fechar o mês: ninguém pagaria os dias dele. */
const ficouSemOMesAnterior =
  ({ competencia, fechadas, linhasDoMesAnterior, empresaDe }: ContextoDaFolha) =>
  ({ func }: PessoaDaPrevia): boolean => {
    const anterior = mesAnterior(competencia)
    // Comparing year and month is enough: for the month 2026-04, someone admitted on 2026-03-20
    // gives "2026-03" <= "2026-03" and was already there. Without an admission date there is no
    // case.
    const jaEraDaEmpresa = !!func.admissao && func.admissao.slice(0, 7) <= anterior
    // The closed month is looked for in the company the person belonged to then, and only failing
    // that in the present one; after a transfer the two differ.
    const empresaId = empresaDeOrigem(func, anterior) ?? empresaDe(func)
    // The previous month must have a closed payroll in force. While it is open, the person can
    // still enter it and nothing was missed.
    return jaEraDaEmpresa && !linhasDoMesAnterior.has(func.id) && !!folhaFechadaVigente(fechadas, anterior, empresaId)
  }

export const dosMesesPagos: Conferencias = (contexto, { pessoas }) => [
  {
    nivel: 'ressalva',
    chave: 'meses-abertos',
    casos: mesesAbertos(contexto),
    oQue: ['competência anterior continua aberta', 'competências anteriores continuam abertas'],
  },
  {
    nivel: 'ressalva',
    chave: 'sem-o-mes-anterior',
    caso: ficouSemOMesAnterior(contexto),
    comQuemSai: true,
    oQue: `fora da folha fechada de ${mesBr(mesAnterior(contexto.competencia))}, mas com contrato nesse mês: se ninguém pagou esses dias, reabra-o`,
  },
  // O mês seguinte já não o diria: para ele, quem entra agora recebeu com os outros.
  {
    nivel: 'ressalva',
    chave: 'entra-no-mes-pago',
    casos: porPagarNaReaberta(contexto, pessoas).map(({ func, r }) => comONome(func.nome, formatarCentavos(r.liquido))),
    oQue: [
      'pessoa que não estava nesta folha já paga: ao fechá-la de novo entra, e falta pagar-lhe',
      'pessoas que não estavam nesta folha já paga: ao fechá-la de novo entram, e falta pagar-lhes',
    ],
  },
]

/** Um adiantamento reaberto não se desconta: a folha o pagaria outra vez, e depois dela já não se fecha. */
export const doAdiantamentoReaberto: Conferencias = ({ adiantamentos, adiantados, hoje }) => {
  // A reopened advance whose first day is still to come is left out.
  const reabertos = adiantamentos.filter(registro => registro.reabertoEm && primeiroDiaDoAdiantamento(registro) <= hoje)
  const receberam = new Map(
    reabertos.flatMap(({ linhas }) => linhas.map(linha => [linha.funcionarioId, linha.centavos])),
  )
  return [
    {
      nivel: 'ressalva',
      chave: 'adiantamento-reaberto',
      caso({ func: { id } }) {
        // Whoever is in adiantados gives 0, and whoever is in no reopened advance gives undefined.
        // Both are falsy, so neither raises a case.
        const centavos = adiantados.has(id) ? 0 : receberam.get(id)
        return centavos && formatarCentavos(centavos)
      },
      oQue: 'com o adiantamento pago e reaberto: a folha não o desconta enquanto não se fechar de novo',
    },
  ]
}

/** O 13º corrigido para menos depois de a folha lhe cobrar o saldo, de quem esta folha ainda não o devolve. */
export const doSaldoDoDecimo: Conferencias = ({ registros, competencia, funcionarios }, { pessoas, saidas }) => {
  const { decimos, saldosDoDecimo, fechadas, cobrancasDoDecimo } = registros
  const aMais = saldosDescontadosAMais(
    comAsLinhasLidas(decimos, saldosDoDecimo),
    comAsLinhasLidas(fechadas, cobrancasDoDecimo),
    competencia,
  )
  // Usual way out: with nothing charged in excess, the people's accounts need not be indexed.
  if (!aMais.length) return []
  // Leavers are included, so that a refund made in their last month is also found.
  const contas = new Map([...pessoas, ...saidas].map(({ func, r }) => [func.id, r]))
  // Only a single earning that affects the net pay alone and has exactly the owed amount counts as
  // the refund. For 60,00 owed, one of 50,00 or two of 30,00 leave the warning in place.
  const devolveu = (funcionarioId: string, devido: number) =>
    itensDosLancamentos(contas.get(funcionarioId) ?? {}).some(
      ({ lado, efeito, centavos }) => lado === 'provento' && efeito === 'liquido' && centavos === devido,
    )
  const daqui = mapaPorId(funcionarios)
  return aMais.flatMap(({ funcionarioId, centavos }): Conferencia | [] => {
    const ficha = daqui.get(funcionarioId)
    // The balances may name people outside this context's employees; without a record here there
    // is no name to show, and they are skipped.
    if (!ficha || devolveu(funcionarioId, centavos)) return []
    const texto = `${ficha.nome}: ${formatarCentavos(centavos)} de saldo do 13º descontados a mais; devolva com um reembolso.`
    // The person's id goes into the key, since several people can have this warning in the same
    // month.
    return { nivel: 'ressalva', chave: `saldo-do-decimo-${funcionarioId}`, texto }
  })
}
