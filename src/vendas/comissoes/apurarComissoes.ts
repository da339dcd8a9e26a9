import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, estaEmRemessa, type ItemDeComissaoNaConta, valorEstaPreso } from '@/data/lancamentos/despesa'
import { compararTexto } from '@/data/texto/basico'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { comissoesDevidas, type VendasAComissionar } from './comissoesDevidas'
import { idDaDespesaDaComissao } from './despesaDaComissao'
import type { ComissaoDoMes, ComissaoPorLancar } from './tipos'

export interface FontesDaComissao extends VendasAComissionar {
  /** As contas a pagar das comissões, de qualquer mês. */
  contas: readonly Despesa[]
  fechadoAte?: string | null
}

const viva = (conta: Despesa | undefined): conta is Despesa => !!conta && conta.status !== 'Cancelada'

/** Por que a conta já não muda: o que chegar depois entra no mês seguinte. */
function porQueNaoMuda(conta: Despesa | undefined, fechadoAte: FontesDaComissao['fechadoAte']): string {
  if (!viva(conta)) return ''
  if (estaEmRemessa(conta)) return 'está num arquivo do banco'
  if (valorEstaPreso(conta)) return 'já foi paga'
  return competenciaFechada(conta.dataCompetencia, fechadoAte) ? 'é de um mês que o financeiro fechou' : ''
}

const ORIGEM = {
  faturado: ['Fatura', 'Estorno da fatura'],
  recebido: ['Recebimento da fatura', 'Recebimento desfeito da fatura'],
  assinatura: ['Primeira mensalidade', 'Estorno da primeira mensalidade'],
} as const

function textoDoItem(item: ItemDeComissaoNaConta, mes: Mes, faturas: ReadonlyMap<string, Fatura>): string {
  const numero = item.faturaId && faturas.get(item.faturaId)?.numero
  const origem = [ORIGEM[item.base][item.estorno ? 1 : 0], numero].filter(Boolean).join(' ')
  return item.competenciaOrigem === mes ? origem : `${origem} · de ${mesBr(item.competenciaOrigem)}`
}

const somar = (itens: readonly ItemDeComissaoNaConta[]): number =>
  itens.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)

const vendaDa = ({ contratoId, faturaId }: ItemDeComissaoNaConta) => faturaId ?? contratoId

const chaveDaVenda = (linha: ItemDeComissaoNaConta) => `${vendaDa(linha)}|${linha.competenciaOrigem}`

/**
 * Não pagar o que a conta excluída já tinha foi decisão de alguém; do que veio depois, ninguém decidiu nada. A que os descontos tinham
 * deixado sem nada a pagar excluiu-se por isso: o que nela se ganhou ainda se acerta.
 */
function depoisDaExcluida(linhas: ItemDeComissaoNaConta[], { comissao }: Despesa): ItemDeComissaoNaConta[] {
  const excluidas = comissao?.itens.map(chaveDaVenda) ?? []
  const vieramDepois = linhas.filter(linha => {
    const qual = excluidas.indexOf(chaveDaVenda(linha))
    if (qual >= 0) excluidas.splice(qual, 1)
    return qual < 0
  })
  const semOQueSeGanhouDepois = linhas.filter(linha => linha.valorCentavos < 0 || !vieramDepois.includes(linha))
  return somar(semOQueSeGanhouDepois) > 0 ? vieramDepois : linhas
}

/** Por venda, o que se decidiu não pagar. */
type NaoPago = Map<string, number>

/** Estornar o que não se pagou seria descontá-lo de quem nunca o recebeu. */
const semEstornoDoNaoPago = (linhas: readonly ItemDeComissaoNaConta[], naoPago: NaoPago): ItemDeComissaoNaConta[] =>
  linhas.flatMap(linha => {
    const resta = naoPago.get(vendaDa(linha)) ?? 0
    if (linha.valorCentavos >= 0 || resta <= 0) return linha
    const valorCentavos = Math.min(0, linha.valorCentavos + resta)
    naoPago.set(vendaDa(linha), resta + linha.valorCentavos - valorCentavos)
    return valorCentavos ? { ...linha, valorCentavos } : []
  })

/** O que chegou com a conta paga, ou excluída, e o que sobrou de um mês que fechou no vermelho. */
function passamAoSeguinte(
  linhas: ItemDeComissaoNaConta[],
  conta: Despesa | undefined,
  fechadoAte: FontesDaComissao['fechadoAte'],
): ItemDeComissaoNaConta[] {
  if (viva(conta)) return porQueNaoMuda(conta, fechadoAte) ? linhas : []
  if (somar(linhas) <= 0) return linhas
  return conta ? depoisDaExcluida(linhas, conta) : []
}

/** As linhas de cada mês até aquele. O que um mês já não aceita passa ao seguinte. */
function linhasPorMes(
  devidos: readonly ItemDeComissaoNaConta[],
  contaDe: (mes: Mes) => Despesa | undefined,
  fechadoAte: FontesDaComissao['fechadoAte'],
  alvo: Mes,
): Map<Mes, ItemDeComissaoNaConta[]> {
  const porMes = agruparPor(devidos, ({ competenciaOrigem }) => competenciaOrigem)
  const ficam = new Map<Mes, ItemDeComissaoNaConta[]>()
  const naoPago: NaoPago = new Map()
  let passam: ItemDeComissaoNaConta[] = []
  const linhasDo = (mes: Mes) => semEstornoDoNaoPago([...passam, ...(porMes.get(mes) ?? [])], naoPago)
  for (let mes = [...porMes.keys()].sort()[0] ?? alvo; mes < alvo; mes = proximaCompetencia(mes)) {
    const linhas = linhasDo(mes)
    const conta = contaDe(mes)
    passam = passamAoSeguinte(linhas, conta, fechadoAte)
    const doMes = linhas.filter(linha => !passam.includes(linha))
    if (doMes.length) ficam.set(mes, doMes)
    if (conta && !viva(conta))
      for (const linha of doMes) naoPago.set(vendaDa(linha), (naoPago.get(vendaDa(linha)) ?? 0) + linha.valorCentavos)
  }
  return ficam.set(alvo, linhasDo(alvo))
}

/** A de todos os contratos; nenhuma quando são de várias. */
export function empresaDasVendas(
  itens: readonly ItemDeComissaoNaConta[],
  contratos: ReadonlyMap<string, Contrato>,
): string | undefined {
  const empresas = new Set(itens.map(({ contratoId }) => contratos.get(contratoId)?.empresaId))
  return empresas.size === 1 ? [...empresas][0] : undefined
}

function devidosDeCadaUm({ contas, fechadoAte, ...vendas }: FontesDaComissao, mes: Mes) {
  const naoMudam = contas.filter(conta => porQueNaoMuda(conta, fechadoAte)).flatMap(({ comissao }) => comissao ?? [])
  return agruparPor(comissoesDevidas(vendas, naoMudam, mes), ({ vendedorId }) => vendedorId)
}

/** A comissão do mês, de cada pessoa que vendeu. */
export function apurarComissoes({ contas, fechadoAte, ...vendas }: FontesDaComissao, mes: Mes): ComissaoDoMes[] {
  const contasPorId = mapaPorId(contas)
  const contratos = mapaPorId(vendas.contratos)
  const devidosDe = devidosDeCadaUm({ contas, fechadoAte, ...vendas }, mes)
  const nomes = new Map<string, string>()
  for (const { comissao } of contas)
    if (comissao?.competencia === mes) nomes.set(comissao.vendedorId, comissao.vendedorNome)
  for (const [vendedorId, [devido]] of devidosDe) nomes.set(vendedorId, devido!.vendedorNome)

  const doMes = [...nomes].map(([vendedorId, vendedorNome]) => {
    const contaDe = (deQual: Mes) => contasPorId.get(idDaDespesaDaComissao(vendedorId, deQual))
    const conta = contaDe(mes)
    const presa = porQueNaoMuda(conta, fechadoAte)
    const devidos = (devidosDe.get(vendedorId) ?? []).map(({ item }) => item)
    const linhas = presa ? (conta?.comissao?.itens ?? []) : linhasPorMes(devidos, contaDe, fechadoAte, mes).get(mes)!
    const totalCentavos = somar(linhas)
    const lancadoCentavos = viva(conta) && !presa && conta.valorCentavos !== totalCentavos && conta.valorCentavos
    return {
      vendedorId,
      vendedorNome,
      linhas,
      totalCentavos,
      lancada: viva(conta),
      ...(lancadoCentavos && { lancadoCentavos }),
      ...(presa && { presa }),
    }
  })
  const citadas = new Set(doMes.flatMap(({ linhas }) => linhas.map(({ faturaId }) => faturaId)))
  const faturas = mapaPorId(vendas.faturas.filter(({ id }) => citadas.has(id)))

  return doMes
    .filter(({ linhas, lancada }) => linhas.length || lancada)
    .map(({ linhas, ...comissao }): ComissaoDoMes => {
      const empresaId = empresaDasVendas(linhas, contratos)
      return {
        ...comissao,
        ...(empresaId && { empresaId }),
        itens: linhas.map(item => ({ ...item, texto: textoDoItem(item, mes, faturas) })),
        despesaId: idDaDespesaDaComissao(comissao.vendedorId, mes),
      }
    })
    .sort((a, b) => compararTexto(a.vendedorNome, b.vendedorNome))
}

/**
 * O que os meses anteriores devem e nunca foi ao Contas a Pagar: uma fatura ou um recebimento que se escreveu depois, num mês
 * que então não rendia nada. Só desde que se lançam comissões aqui: as de antes pagaram-se por fora.
 */
export function comissoesPorLancar(fontes: FontesDaComissao, ate: Mes): ComissaoPorLancar[] {
  const { contas, fechadoAte } = fontes
  const contasPorId = mapaPorId(contas)
  const [primeiroMes] = contas.flatMap(conta => (viva(conta) && conta.comissao?.competencia) || []).sort()
  if (!primeiroMes) return []
  return [...devidosDeCadaUm(fontes, ate)].flatMap(([vendedorId, devidos]) => {
    const contaDe = (mes: Mes) => contasPorId.get(idDaDespesaDaComissao(vendedorId, mes))
    const itens = devidos.map(({ item }) => item)
    return [...linhasPorMes(itens, contaDe, fechadoAte, ate)].flatMap(([mes, linhas]) =>
      mes < ate && mes >= primeiroMes && !contaDe(mes)
        ? { vendedorNome: devidos[0]!.vendedorNome, mes, totalCentavos: somar(linhas), itens: linhas }
        : [],
    )
  })
}

/**
 * Uma venda rende de um jeito só: a que outra regra passou a pagar ao receber, ou pela assinatura, é a mesma que se lançou ao faturar,
 * ainda que noutro mês.
 */
function ehOMesmoGanho(um: ItemDeComissaoNaConta, outro: ItemDeComissaoNaConta): boolean {
  if (um.base === outro.base) return chaveDaVenda(um) === chaveDaVenda(outro)
  return um.faturaId && outro.faturaId ? um.faturaId === outro.faturaId : um.contratoId === outro.contratoId
}

/**
 * Outra conta por pagar que ainda tem uma destas vendas: o contrato mudou de mãos depois de lançada, ou o pagamento de um mês se
 * desfez quando o que nele faltava já tinha passado ao seguinte. Pagar as duas seria pagar duas vezes.
 */
export const outraContaComAVenda = (
  { despesaId, itens }: ComissaoDoMes,
  { contas, fechadoAte }: Pick<FontesDaComissao, 'contas' | 'fechadoAte'>,
): Despesa | undefined =>
  contas.find(
    conta =>
      viva(conta) &&
      conta.id !== despesaId &&
      !porQueNaoMuda(conta, fechadoAte) &&
      conta.comissao?.itens.some(dela => itens.some(item => ehOMesmoGanho(item, dela))),
  )

/**
 * A conta de outro mês, ou de outra pessoa, a que passou o que esta, agora excluída, devia. À mesma pessoa, a diferença que chegou depois
 * tem outra base.
 */
export const contaAQuePassou = ({ id, comissao }: Despesa, contas: readonly Despesa[]): Despesa | undefined =>
  contas.find(conta => {
    if (conta.id === id || !viva(conta)) return false
    const ehDaMesmaPessoa = conta.comissao?.vendedorId === comissao?.vendedorId
    const passou = (um: ItemDeComissaoNaConta, dela: ItemDeComissaoNaConta) =>
      ehOMesmoGanho(um, dela) && (!ehDaMesmaPessoa || um.base !== dela.base || um.baseCentavos === dela.baseCentavos)
    return conta.comissao?.itens.some(dela => comissao?.itens.some(um => passou(um, dela)))
  })
