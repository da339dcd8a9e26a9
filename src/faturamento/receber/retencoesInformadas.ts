/*
 * Deals with the taxes a client says it withheld when paying: what was expected, whether the
 * reported values fit the invoice and the money received, and what to store. Values are first
 * validated and turned into items, then tested against the receipts and any INSS credit already
 * compensated. A receipt in progress uses that test directly, while registrarRetencoesDoCliente
 * applies, replaces or removes a report on its own and lets the invoice close or reopen with the
 * new balance. Refusals travel as texts in erro or recusa, and callers must look at them before
 * using the rest.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehCredito, porTributo, TRIBUTOS, TRIBUTOS_RETIDOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturaCancelada, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { diaDaCompensacao, inssRetidoDaFatura } from '../creditos/creditosDeRetencao'
import { brutoDaFatura, liquidoDaFatura, principalRecebido, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { inteiroNaoNegativo } from '../fatura/fatos'
import { comoLista } from '../fatura/leitura'
import { reabrirFatura, statusPeloSaldo } from '../fatura/situacaoDaFatura'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../retencoes/contas'
import type { Contrato, Fatura, ItemDeRetencao, RetencoesDaFatura } from '../tipos'
import { baixarODesconto, descontoSemAsBaixas } from './descontoSemAsBaixas'
import { diaDaUltimaBaixa } from './diaDaUltimaBaixa'
import { linhasDeVarios } from './linhaDeVarios'

/**
 * One amount in cents per tax, plus the INSS base, which is not a tax. Sums must therefore go
 * through IMPOSTOS and not through the keys of this record.
 */
export type ValoresRetidos = Record<TributoRetido | 'baseInss', number>

/** Na ordem em que se pergunta o que o cliente reteve. */
export const IMPOSTOS: readonly TributoRetido[] = [...new Set<TributoRetido>(['iss', 'inss', 'irrf', ...TRIBUTOS])]

interface Autoria {
  por: string
  em: string
  origem: 'baixa' | 'fatura'
}

/**
 * Either gravar or erro is filled, never both, so testing one tells TypeScript and the reader
 * about the other.
 */
type Relato = { gravar: RetencoesDaFatura; erro: null; avisos: string[] } | { gravar: null; erro: string; avisos: [] }

const JA_COMPENSADO =
  'O INSS retido desta fatura já foi compensado — desfaça a compensação (Créditos de retenção) antes de mudar quanto o cliente reteve.'

const falha = (erro: string): Relato => ({ gravar: null, erro, avisos: [] })

export const totalRetido = (valores: ValoresRetidos): number => IMPOSTOS.reduce((soma, id) => soma + valores[id], 0)

export const retencoesPeloContrato = (fatura: Fatura, contrato: Contrato | null, baseLegal: BaseParaCalculo) =>
  retencoesDoContrato(
    brutoDaFatura(fatura),
    contrato,
    { emissao: fatura.dataEmissao, vencimento: fatura.dataVencimento },
    baseLegal,
  ).gravadas

export function retencoesPrevistasDaFatura(fatura: Fatura, doContrato?: RetencoesDaFatura | null) {
  const bruto = brutoDaFatura(fatura)
  // Sources in order of precedence. The first one with items is used whole; taxes are not mixed
  // between sources. The contract's figures count only if they were worked out on the same gross
  // value, since otherwise their amounts belong to another total.
  const fontes = [
    ['informada', fatura.retencoesInformadas],
    ['nota', fatura.retencoesNoPagamento ?? fatura.retencoes],
    ['contrato', doContrato?.brutoCentavos === bruto ? doContrato : null],
  ] as const
  const [deOnde, fonte] = fontes.find(([, uma]) => comoLista(uma?.itens).length) ?? (['nenhuma', null] as const)
  const valores: ValoresRetidos = {
    ...porTributo('', () => 0),
    baseInss: bruto,
  }
  // Repeated items of one tax add up, and ids outside IMPOSTOS are ignored. The INSS base falls
  // back to the gross value when the item has none; if INSS appears twice, the last base stands.
  for (const { id, valorCentavos, baseCentavos } of comoLista(fonte?.itens)) {
    if (IMPOSTOS.includes(id)) valores[id] += inteiroPositivo(valorCentavos)
    if (id === 'inss') valores.baseInss = inteiroPositivo(baseCentavos) || bruto
  }
  return { valores, deOnde }
}

const SEM_A_RETENCAO: Partial<Record<TributoRetido, string>> = {
  inss: ': sem retenção não há crédito de INSS nem R-2020 para esta nota.',
  iss: ': o ISS desta nota fica para a empresa recolher.',
}

/**
 * Returns an empty array when there is nothing to warn about, because flatMap then drops the
 * entry. Equality is tested first, so a tax neither expected nor withheld stays silent.
 */
function avisoDaDiferenca(id: TributoRetido, retido: number, previsto: number): string | [] {
  const imposto = TRIBUTOS_RETIDOS[id].rotulo
  const valor = formatarCentavos(retido)
  const esperado = formatarCentavos(previsto)
  if (retido === previsto) return []
  if (!previsto)
    return `O cliente reteve ${valor} de ${imposto}, que a nota não previa — guarde o comprovante da guia dele.`
  if (!retido) return `O cliente NÃO reteve o ${imposto} previsto (${esperado})${SEM_A_RETENCAO[id] ?? '.'}`
  return `${imposto}: o cliente reteve ${valor}; a nota previa ${esperado}.`
}

function erroDosValores(bruto: number, valores: ValoresRetidos): string | null {
  // Unreadable amounts are refused before anything is added up, or they would spoil the total and
  // the comparisons below.
  const ilegivel = [...IMPOSTOS, 'baseInss' as const].find(id => inteiroNaoNegativo(valores[id]) === null)
  if (ilegivel)
    return `O valor de ${ilegivel === 'baseInss' ? 'base do INSS' : TRIBUTOS_RETIDOS[ilegivel].rotulo} não é um número válido em reais.`
  // Written as a negation so that NaN is refused too; a plain test for bruto <= 0 would let it
  // through.
  if (!(bruto > 0)) return 'A fatura não tem valor legível: não há sobre o que reter.'
  const total = totalRetido(valores)
  const daNota = formatarCentavos(bruto)
  if (total > bruto) return `As retenções somam ${formatarCentavos(total)}, mais que o valor da nota (${daNota}).`
  // Besides being incomplete, INSS without a base would make the percentage below divide by zero.
  if (valores.inss && !valores.baseInss)
    return 'Há INSS retido sem a base de cálculo: informe a base do INSS (normalmente o valor da nota).'
  return valores.baseInss > bruto
    ? `A base do INSS (${formatarCentavos(valores.baseInss)}) passa do valor da nota (${daNota}).`
    : null
}

function montarRetencoesInformadas(
  pedido: Autoria & { brutoCentavos: number; valores: ValoresRetidos; previstos: ValoresRetidos },
): Relato {
  const { brutoCentavos, valores, previstos, por, em, origem } = pedido
  const erro = erroDosValores(brutoCentavos, valores)
  if (erro) return falha(erro)
  // Taxes with 0 produce no item, so a report of nothing withheld is still valid, with an empty
  // list. The validation above guarantees a base greater than zero for the items that remain.
  const itens = IMPOSTOS.filter(id => valores[id]).map((id): ItemDeRetencao => {
    const baseCentavos = id === 'inss' ? valores.baseInss : brutoCentavos
    // The percentage is rounded to two decimals: 333 withheld on a base of 20000 gives 166.5,
    // rounded to 167, then 1.67.
    return {
      id,
      rotulo: TRIBUTOS_RETIDOS[id].rotulo,
      baseCentavos,
      pct: Math.round((valores[id] * 10_000) / baseCentavos) / 100,
      valorCentavos: valores[id],
      ehCredito: ehCredito(id),
      explicacao: `Retido pelo cliente — informado${por && ` por ${por}`} na ${origem}.`,
    }
  })
  return {
    gravar: { ...retencoesDosItens(brutoCentavos, itens), por, em, origem, previstoCentavos: totalRetido(previstos) },
    erro: null,
    avisos: IMPOSTOS.flatMap(id => avisoDaDiferenca(id, valores[id], previstos[id])),
  }
}

type PedidoDoRelato = Autoria & { fatura: Fatura; valores: ValoresRetidos; doContrato?: RetencoesDaFatura | null }

const DE_VARIAS =
  ' Se uma linha do banco pagou várias faturas, desfaça-a, informe as retenções de cada uma e case de novo.'

/** O que faltou ao dinheiro que entrou passou por desconto, e era retenção: o desconto aprovado à parte não cede. */
function descontoQueCede(fatura: Fatura, pagouAMais: number): number {
  // The part of the discount that came from receipts is the stored discount minus what would
  // remain without them. With 1500 stored and 500 remaining, up to 1000 can give way: an excess of
  // 700 takes 700, one of 1200 takes 1000, and no excess takes 0.
  const dasBaixas =
    inteiroPositivo(fatura.descontoCentavos) - inteiroPositivo(descontoSemAsBaixas(fatura).descontoCentavos)
  return Math.max(0, Math.min(dasBaixas, pagouAMais))
}

export function retencoesInformadasNaFatura(
  pedido: PedidoDoRelato & { recebendoAgoraPrincipal?: number },
): Relato & { saldoDepois?: number; desconto?: Partial<Fatura> } {
  const { fatura } = pedido
  // The previous report is set aside so that the new one is compared with the note or the
  // contract, and not with the report it replaces.
  const previstos = retencoesPrevistasDaFatura({ ...fatura, retencoesInformadas: undefined }, pedido.doContrato).valores
  const relato = montarRetencoesInformadas({ ...pedido, brutoCentavos: brutoDaFatura(fatura), previstos })
  if (!relato.gravar) return relato
  // Já abatido do que a empresa devia ao governo, um crédito que encolhesse ou sumisse daqui ninguém acertaria lá.
  if (diaDaCompensacao(fatura) && pedido.valores.inss !== inssRetidoDaFatura(fatura)) return falha(JA_COMPENSADO)
  const recebido = principalRecebido(fatura) + inteiroPositivo(pedido.recebendoAgoraPrincipal)
  const devido = liquidoDaFatura({ ...fatura, retencoesInformadas: relato.gravar })
  // Only a report made on the invoice itself may shrink a discount. During a receipt the discount
  // is being chosen in the same act, so nothing gives way.
  const cede = pedido.origem === 'fatura' ? descontoQueCede(fatura, recebido - devido) : 0
  // More principal than the client owed means the reported withholding is too high. With 88000
  // owed and 88500 received, the report passes only if 500 of discount gives way, and the balance
  // is then 0. Having received less is fine: the rest stays due.
  if (recebido > devido + cede) {
    const deVarias = linhasDeVarios(fatura).length ? DE_VARIAS : ''
    return falha(
      `Com essas retenções o cliente deveria ${formatarCentavos(devido)}, mas pagou ${formatarCentavos(recebido)} (sem juros/multa) — confira os valores retidos.${deVarias}`,
    )
  }
  return {
    ...relato,
    // A marca de crédito compensado mora no relato anterior: perdê-la deixaria compensar duas vezes.
    gravar: { ...fatura.retencoesInformadas, ...relato.gravar },
    saldoDepois: devido + cede - recebido,
    ...(cede && { desconto: baixarODesconto(fatura, inteiroPositivo(fatura.descontoCentavos) - cede) }),
  }
}

type MudancaDoRelato = { recusa: string } | { recusa: null; patch: Partial<Fatura>; texto: string }

/**
 * Prefers the latest receipt's day and falls back to the stored payment date when the receipts
 * give none.
 */
const ultimoRecebimento = (fatura: Fatura): Dia | null =>
  diaNoFuso(diaDaUltimaBaixa(recebimentosDaFatura(fatura))) || (fatura.dataPagamento ?? null)

/** O relato pode fechar a fatura, ou reabri-la. */
function comOStatus(fatura: Fatura, relatado: Partial<Fatura>) {
  const status = statusPeloSaldo({ ...fatura, ...relatado })
  // Only crossing the line between paid and not paid matters; any other difference in status is
  // left out of the patch.
  const mudou = faturaPaga({ status }) !== faturaPaga(fatura)
  const fechou = mudou && !faturaPaga(fatura)
  const reabriu = mudou && faturaPaga(fatura)
  // An invoice closed by a report takes the day of its last receipt as payment date, since no
  // money came in on the day of the report.
  const patch: Partial<Fatura> = {
    ...relatado,
    ...(fechou && { status, dataPagamento: ultimoRecebimento(fatura) }),
    ...(reabriu && reabrirFatura(fatura)),
    ...(fechou && faturaPrevista(fatura) && { quitadaComoPrevista: true }),
  }
  return { patch, fechou, reabriu }
}

/** Sem o relato vale outra vez a retenção da nota, e o crédito dela, que o dinheiro que entrou pode desmentir. */
function avisoDoQuePagouAMais(semORelato: Fatura): string {
  // Removing a report is not refused for this reason; the text only warns that the receipts exceed
  // what the note's withholding leaves due.
  const [devido, recebido] = [liquidoDaFatura(semORelato), principalRecebido(semORelato)]
  return recebido > devido
    ? ` Atenção: com a retenção da nota o cliente deveria ${formatarCentavos(devido)}, mas pagou ${formatarCentavos(recebido)} (sem juros/multa). Se reteve menos, informe o que diz o comprovante dele.`
    : ''
}

/** Com `valores` nulos, retira o relato. */
export function registrarRetencoesDoCliente({
  valores,
  ...pedido
}: Omit<PedidoDoRelato, 'valores' | 'origem'> & { valores: ValoresRetidos | null }): MudancaDoRelato {
  const { fatura } = pedido
  if (faturaCancelada(fatura)) return { recusa: 'A fatura foi cancelada — não há retenção a registrar.' }
  // The INSS that would stand with the report gone. If a credit was already compensated, removing
  // the report is accepted only when this amount equals the current one and the report does not
  // itself carry the compensation mark.
  const semORelato = inssRetidoDaFatura({ ...fatura, retencoesInformadas: undefined })
  const outroInss = !!diaDaCompensacao(fatura) && semORelato !== inssRetidoDaFatura(fatura)
  if (!valores && (fatura.retencoesInformadas?.creditoCompensadoEm || outroInss))
    return { recusa: 'O crédito desta retenção já foi compensado — desfaça a compensação antes de retirá-la.' }
  // Null values skip the whole check and leave relato null. The patch then carries
  // retencoesInformadas as undefined, which is what takes the report off the invoice.
  const relato = valores && retencoesInformadasNaFatura({ ...pedido, valores, origem: 'fatura' })
  if (relato?.erro) return { recusa: relato.erro }
  const { patch, fechou, reabriu } = comOStatus(fatura, {
    retencoesInformadas: relato?.gravar ?? undefined,
    ...relato?.desconto,
  })
  const efeito = fechou ? ' — a fatura fechou' : reabriu ? ' — a fatura voltou a ter saldo a receber' : ''
  // The warning for a removed report needs the invoice after the patch, because the amount due
  // changes once the note's withholding applies again.
  const texto = relato
    ? `Retenções do cliente registradas${efeito}. ${relato.avisos.join(' ')}`.trim()
    : `Retenção informada retirada${efeito}.${avisoDoQuePagouAMais({ ...fatura, ...patch })}`
  return { recusa: null, patch, texto }
}
