/*
 * Turns what was paid in a month into one S-1210 proposal per person, joining payroll receipts
 * with the amounts of dismissal events. The rubrics behind each payment are carried along to find
 * deductions that need extra data, such as health plan, alimony and private pension. People paid
 * for periods before primeiraCompetencia are set apart, since another system declares them. A
 * separate function sums the income tax withheld in the month by CPF.
 */
import { contaNoMes } from '@/cadastro/esocial/competencia'
import { ColetorDePendencias, type PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type DadosDaRubrica, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { naData, todosNaData } from '@/data/passado/passado'
import { soDigitos } from '@/data/texto/basico'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import { deducoesDaFicha } from '@/folha/tabelas/deducoesDaFicha'
import { localDaCorrecao } from '../montagem/local'
import { type EntradaDoDesligamento, MOTIVO_DO_FALECIMENTO } from '../pessoas/desligamento/desligamento'
import { NATUREZA_DO_ECONSIGNADO } from '../rubricas/conferirRubrica'
import type { EventoEsocial } from '../tipos'
import { demonstrativosPagos, todosOsDemonstrativos } from './demonstrativos'
import type { BlocoDoPagamento, EntradaDosPagamentos } from './montarPeriodicos'
import type { DadosDoPeriodo, Demonstrativo, FechamentosDaEmpresa } from './periodo'
import { fichaAusente, impede, type Proposta } from './proposta'
import { leitorDasRubricas } from './rubricasDoPeriodo'

/**
 * Pairs the block that goes into the event with the items that explain it. The items serve the
 * checks and do not reach the XML.
 */
interface PagamentoDaPessoa {
  pagamento: BlocoDoPagamento
  itens: { rubrica?: DadosDaRubrica; vrRubrCentavos: number }[]
}

/**
 * The start is compared as text, which works because months are written year first: "2024-12"
 * sorts before "2025-01".
 */
const PLANO_DE_SAUDE = { natureza: '9219', codigos: ['67', '9067'], desde: '2025-01' }
/**
 * The text of avisoDaPensao quotes this range as 51 to 54, so a change here must reach that
 * message too.
 */
const PENSAO = ['51', '52', '53', '54']
const PREVIDENCIA_COMPLEMENTAR = ['46', '47', '48', '61', '62', '63', '64', '65', '66']

/**
 * Looks over all of a person's payments together and returns the health plan block, or null, with
 * the pendencies found on the way.
 */
function conferirPagamentosDoS1210(
  pagamentos: readonly PagamentoDaPessoa[],
  empresa: Empresa,
  nome: string,
  funcionarioId: string,
  mesDoPagamento: Mes,
) {
  const coletor = new ColetorDePendencias({ funcionarioId, empresaId: empresa.id })
  // The suffix matters: DO_CONTADOR lists S-1210.pensao, S-1210.previdencia_complementar and
  // S-1210.processo, and ficaComOContador compares the whole key to hand the event to the
  // accountant.
  const leva = (chave: string, oQue: string) =>
    coletor.impede(`S-1210.${chave}`, `${nome}: o pagamento leva rubrica ${oQue}`, localDaCorrecao.central('rubricas'))
  let doPlano = 0
  for (const { rubrica, vrRubrCentavos } of pagamentos.flatMap(({ itens }) => itens)) {
    // Looks at deductions alone; an item whose rubric was not found is skipped here as well.
    if (rubrica?.tpRubr !== '2') continue
    const ir = rubrica.codIncIRRF ?? ''
    // Either the nature or the IR code is enough, and an item that has both is still added once.
    if (rubrica.natRubr === PLANO_DE_SAUDE.natureza || PLANO_DE_SAUDE.codigos.includes(ir)) doPlano += vrRubrCentavos
    if (PENSAO.includes(ir))
      leva(
        'pensao',
        `de pensão alimentícia (IR ${ir}) — o S-1210 exige o CPF de quem recebe a pensão (grupo penAlim), que o sistema ainda não guarda. Fica com o contador neste mês.`,
      )
    if (PREVIDENCIA_COMPLEMENTAR.includes(ir))
      leva(
        'previdencia_complementar',
        `de previdência complementar (IR ${ir}) — o S-1210 exige o CNPJ da entidade (grupo previdCompl), que o sistema ainda não guarda.`,
      )
    // Takes four-digit codes beginning with 9. 9067 is left out because it was already counted as
    // health plan above, and an amount of zero or less does not ask for a process number.
    if (/^9\d{3}$/.test(ir) && ir !== '9067' && vrRubrCentavos > 0)
      leva(
        'processo',
        `com IR suspenso por processo (IR ${ir}) — o S-1210 exige o número do processo (grupo infoProcRet).`,
      )
  }
  const pendencias = coletor.lista
  // Without plan deductions, or in a month before the start, no operator CNPJ is demanded.
  if (!doPlano || mesDoPagamento < PLANO_DE_SAUDE.desde) return { planSaude: null, pendencias }
  const { cnpjOperadora, registroAns } = empresa.esocial?.planoDeSaude ?? {}
  if (!cnpjValido(cnpjOperadora)) {
    coletor.impede(
      'empresa.plano_de_saude',
      `${nome}: o pagamento leva desconto de plano de saúde e o eSocial exige, no S-1210, o CNPJ da OPERADORA do plano — informe no cadastro da empresa (eSocial → plano de saúde).`,
      localDaCorrecao.empresa(empresa.id, 'planoDeSaude'),
    )
    // The payment is still proposed without the plan block; the blocking pendency tells what has
    // to be filled in.
    return { planSaude: null, pendencias }
  }
  // A registration without exactly six digits is sent as null and raises no pendency: "12.345-6"
  // gives "123456", "12345" gives null.
  const regANS = soDigitos(registroAns).length === 6 ? soDigitos(registroAns) : null
  // All the plan deductions of the person go under the single operator in the company's record.
  // 4000 and 6000 cents leave as one entry of 10000.
  return { planSaude: [{ cnpjOper: limparDocumento(cnpjOperadora), regANS, vlrSaudeTitCentavos: doPlano }], pendencias }
}

/**
 * O acerto, e os outros recibos do mês da saída, que um S-2299 manda pagar no mês; uma transferência não tem nenhum. O acerto de quem
 * morreu não se paga a essa pessoa.
 */
export function pagosPeloDesligamento({ codigo, entrada }: EventoEsocial, mes: string) {
  if (codigo !== 'S-2299') return []
  // The input is read as partial, so a missing doMes counts as an empty list. Receipts are then
  // compared with the month of dismissal as text: for a dismissal on 2026-05-20, a receipt of
  // 2026-05-05 stays and one of 2026-04-30 goes.
  const { mtvDeslig, dtDeslig = '', pagamento, doMes = [] } = (entrada ?? {}) as Partial<EntradaDoDesligamento>
  // O governo recusa um pagamento mais antigo do que o mês que o declara.
  const recibos = doMes.filter(({ dtPgto }) => dtPgto && dtPgto >= dtDeslig.slice(0, 7))
  // The death rule removes the settlement but not the other receipts. The month filter comes last
  // and covers both, also dropping whatever has no payment date.
  return [...(pagamento && mtvDeslig !== MOTIVO_DO_FALECIMENTO ? [pagamento] : []), ...recibos].flatMap(
    ({ dtPgto, ...recibo }) => (dtPgto?.startsWith(mes) ? { ...recibo, dtPgto } : []),
  )
}

/** De cada desligamento, a versão mais nova. */
function rescisoesPagas({ eventos, tabela }: Pick<DadosDoPeriodo, 'eventos' | 'tabela'>, mes: Mes) {
  const versoes = eventos.filter(evento => evento.codigo === 'S-2299' && contaNoMes(evento))
  // Ascending order lets the newest version overwrite the older ones under the same chave. A
  // correction that moves the payment to another month thus takes it out of this one.
  const ultimas = new Map(versoes.sort((a, b) => (a.versao ?? 1) - (b.versao ?? 1)).map(e => [e.chave ?? e.id, e]))
  const pagas = new Map<string, { nome: string; pagamentos: PagamentoDaPessoa[] }>()
  for (const evento of ultimas.values()) {
    // The rubrics are read as they stood in the dismissal's own period, which may differ from the
    // month of payment.
    const rubricas = todosNaData(soRubricas(tabela), diaDeReferencia(evento.competencia ?? mes))
    const pagamentos = pagosPeloDesligamento(evento, mes).map(
      ({ dtPgto, ideDmDev, liquidoCentavos, itens }): PagamentoDaPessoa => ({
        pagamento: { dtPgto, tpPgto: '2', perRef: evento.competencia ?? '', ideDmDev, vrLiqCentavos: liquidoCentavos },
        itens: itens.map(({ codRubr, vrRubrCentavos }) => ({
          rubrica: rubricas.find(({ codigo }) => codigo === codRubr)?.dados,
          vrRubrCentavos,
        })),
      }),
    )
    // A dismissal with nothing paid in the month leaves no entry, so it does not bring its person
    // into the S-1210.
    if (pagamentos.length) pagas.set(evento.referencia?.funcionarioId ?? '', { nome: evento.rotulo ?? '', pagamentos })
  }
  return pagas
}

function avisoDaVirada(nomes: readonly string[]): PendenciaDoEvento {
  // Seven people show as five names and an ellipsis, while the count in the message remains seven.
  const quem = nomes.slice(0, 5).join(', ') + (nomes.length > 5 ? '…' : '')
  return {
    chave: 'virada.pagamentosDoAnterior',
    gravidade: 'atencao',
    oQueFalta: `${nomes.length} pessoa(s) recebem neste mês o pagamento de folha mandada pelo sistema anterior (${quem}): o S-1210 delas neste mês é do sistema anterior, com TODOS os pagamentos do mês — combine com o contador.`,
  }
}

/** Descontada numa rubrica comum, a pensão abate o imposto na folha sem que o governo fique sabendo dela. */
const avisoDaPensao = (funcionarioId: string, nome: string): PendenciaDoEvento => ({
  chave: 'S-1210.pensao_sem_rubrica',
  gravidade: 'atencao',
  funcionarioId,
  onde: localDaCorrecao.central('rubricas'),
  oQueFalta: `${nome}: a ficha tem pensão alimentícia, e o pagamento não leva rubrica de pensão (IR 51 a 54): o S-1210 sai sem essa dedução — combine com o contador.`,
})

/** Como a ficha era em cada mês que se paga: a pensão que acabou desde então ainda se deduziu dele. */
const descontouPensao = (ficha: Funcionario | undefined, meses: readonly string[]) =>
  !!ficha && meses.some(mes => deducoesDaFicha(naData(ficha, diaDeReferencia(mes))).pensaoCentavos > 0)

/**
 * Key for a person's remuneration in a period. It is used both to fill the eConsignado set and to
 * query it, so the two sides cannot disagree.
 */
const daRemuneracao = ({ funcionarioId, perApur }: Demonstrativo) => `${funcionarioId} ${perApur}`

/** As que ficam com o contador, inteiras: com elas, também o pagamento de um recibo que não leva o empréstimo. */
function remuneracoesComEConsignado(dados: FechamentosDaEmpresa, rubricasDe: ReturnType<typeof leitorDasRubricas>) {
  // One item is enough to mark the whole person and period, including the other receipts of the
  // same remuneration. The search covers all demonstrativos and not just those paid in the month,
  // since the loan may be on a receipt paid on another day.
  const leva = (um: Demonstrativo) => {
    const rubricaDe = rubricasDe(um)
    return um.itens.some(item => rubricaDe(item)?.natRubr === NATUREZA_DO_ECONSIGNADO)
  }
  return new Set(todosOsDemonstrativos(dados).filter(leva).map(daRemuneracao))
}

const faltaDoEConsignado = (funcionarioId: string, nome: string): PendenciaDoEvento => ({
  chave: 'S-1210.econsignado',
  gravidade: 'impede',
  funcionarioId,
  onde: localDaCorrecao.central('rubricas'),
  oQueFalta: `${nome}: o pagamento é de uma remuneração com eConsignado, que fica com o contador, e o S-1210 dela também.`,
})

/**
 * Someone with both payroll receipts and a dismissal gets a single proposal that holds them all.
 * The month of payment becomes the competencia, and each block keeps its own perRef.
 */
export function propostasDoS1210({
  mesDoPagamento,
  primeiraCompetencia,
  ...dados
}: Omit<DadosDoPeriodo, 'perApur'> & { mesDoPagamento: Mes; primeiraCompetencia?: string | null }) {
  const { empresa, pessoas, tabela } = dados
  const rubricasDe = leitorDasRubricas(tabela, empresa.id)
  const pagos = demonstrativosPagos(dados, mesDoPagamento)
  const comEConsignado = remuneracoesComEConsignado(dados, rubricasDe)
  const rescisoes = rescisoesPagas(dados, mesDoPagamento)
  // Without a valid first month this is an empty string. No text sorts before it, so nobody is
  // sent to the earlier system.
  const virada = ehMes(primeiraCompetencia) ? primeiraCompetencia : ''
  const propostas: Proposta<EntradaDosPagamentos>[] = []
  const doSistemaAnterior: { funcionarioId: string; nome: string; perRefs: string[] }[] = []
  // The date is taken as present because this is applied to what demonstrativosPagos returns for
  // the month. perRef keeps the period of the receipt, so a 13º is referred to by its year.
  const comoPagamento = (um: Demonstrativo): PagamentoDaPessoa => ({
    pagamento: {
      dtPgto: um.dtPgto!,
      tpPgto: '1',
      perRef: um.perApur,
      ideDmDev: um.ideDmDev,
      vrLiqCentavos: um.liquidoCentavos,
    },
    itens: um.itens.map(item => ({ rubrica: rubricasDe(um)(item), vrRubrCentavos: item.vrRubrCentavos })),
  })

  // The union is needed because someone may have been paid through a dismissal alone, with no
  // payroll receipt. The Set keeps a person found in both from being proposed twice.
  for (const funcionarioId of new Set([...pagos.keys(), ...rescisoes.keys()])) {
    const [ficha, dela = [], rescisao] = [
      pessoas.get(funcionarioId),
      pagos.get(funcionarioId),
      rescisoes.get(funcionarioId),
    ]
    // The last fallback holds because the id came from one of the two maps: with no ficha and no
    // receipts, it can only be from the dismissals.
    const nome = ficha?.nome ?? dela[0]?.nome ?? rescisao!.nome
    const daPessoa = [...dela.map(comoPagamento), ...(rescisao?.pagamentos ?? [])]
    const pagamentos = daPessoa.map(({ pagamento }) => pagamento)
    // With a first month of 2026-03, a payment for 2026-02 is caught and one for 2026-03 is not.
    // An annual reference such as "2025" is not a month and does not weigh here.
    const perRefs = [...new Set(pagamentos.map(({ perRef }) => perRef))]
      .filter(per => ehMes(per) && per < virada)
      .sort()
    // One earlier period is enough to leave the person out with all payments of the month, even
    // those for later periods, because the event declares them together.
    if (perRefs.length) {
      doSistemaAnterior.push({ funcionarioId, nome, perRefs })
      continue
    }
    const cpf = soDigitos(ficha?.cpf)
    const { planSaude, pendencias } = conferirPagamentosDoS1210(daPessoa, empresa, nome, funcionarioId, mesDoPagamento)
    // The months in which the alimony is looked up. A 13º counts under the month of payment, and a
    // payment without items is ignored because it has no rubrics to judge by.
    const meses = daPessoa.flatMap(({ pagamento: { perRef }, itens }) =>
      itens.length ? (ehMes(perRef) ? perRef : mesDoPagamento) : [],
    )
    // Speaks up only when the rubrics did not already reveal the alimony; otherwise the person
    // would get two messages about one deduction.
    if (descontouPensao(ficha, meses) && !pendencias.some(({ chave }) => chave === 'S-1210.pensao'))
      pendencias.push(avisoDaPensao(funcionarioId, nome))
    if (dela.some(um => comEConsignado.has(daRemuneracao(um)))) pendencias.push(faltaDoEConsignado(funcionarioId, nome))
    // Only blocking pendencies are taken over from the demonstrativos, unlike in the S-1200, which
    // carries them all. When planSaude is null the spread adds no key, so infoIRComplem is absent
    // from the input.
    propostas.push({
      codigo: 'S-1210',
      competencia: mesDoPagamento,
      rotulo: nome,
      referencia: { tipo: 'pessoa', funcionarioId, cpf },
      entrada: { perApur: mesDoPagamento, cpf, nome, pagamentos, ...(planSaude && { infoIRComplem: { planSaude } }) },
      pendencias: [
        ...dela.flatMap(um => um.pendencias.filter(impede)),
        ...(ficha ? [] : [fichaAusente(funcionarioId, nome)]),
        ...pendencias,
      ],
    })
  }
  // One notice covers everybody set apart; the list itself is returned too, with the periods that
  // put each person there.
  const avisos = doSistemaAnterior.length ? [avisoDaVirada(doSistemaAnterior.map(({ nome }) => nome))] : []
  return { propostas, avisos, doSistemaAnterior }
}

/**
 * Adds up, in cents, the income tax of the month's payroll receipts, on salary and on holidays.
 * Dismissal payments are not part of this sum.
 */
export function irrfPagoPorCpf({
  mesDoPagamento,
  ...fechamentos
}: FechamentosDaEmpresa & { mesDoPagamento: Mes }): Map<string, number> {
  const porCpf = new Map<string, number>()
  for (const [funcionarioId, dela] of demonstrativosPagos(fechamentos, mesDoPagamento)) {
    const cpf = soDigitos(fechamentos.pessoas.get(funcionarioId)?.cpf)
    // A person without a ficha or CPF is skipped, so an empty key does not enter the map. Two
    // fichas with the same CPF are added together: 10000 and 5000 cents give 15000.
    for (const { verba, vrRubrCentavos } of cpf ? dela.flatMap(({ itens }) => itens) : [])
      if (verba === 'irrf' || verba === 'irrfFerias') porCpf.set(cpf, (porCpf.get(cpf) ?? 0) + vrRubrCentavos)
  }
  return porCpf
}
