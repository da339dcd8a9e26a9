/*
 * Works out what a one-off purchase would buy for a set of people, and why someone gets nothing.
 * montarPlanoDoAvulso runs itensDoBeneficio for each benefit; a run checks the proposals against
 * the existing orders, appends to the shared compras object and returns a function that looks up a
 * person's item. The people are read through those functions afterwards, so compras is already
 * complete when the overall total is taken.
 */
import { compararTexto } from '@/data/texto/basico'
import type { Beneficio } from '../compraDeBeneficio'
import { conferirPropostaNoMes, type DireitoDe } from './ajusteAoDireito'
import { BENEFICIOS } from './estados'
import type { PedidoBeneficio, PropostaDoPedido } from './tipos'

/** "pendente" entraria, se a empresa tivesse fornecedora. */
export type SituacaoNoAvulso = 'entra' | 'pendente' | 'ja-comprado' | 'fora'

export interface ItemDoPlanoDoAvulso {
  beneficio: Beneficio
  situacao: SituacaoNoAvulso
  dias: number
  carregarCentavos: number
  texto: string
}

export interface PlanoDoAvulso {
  aCriar: { beneficio: Beneficio; proposta: PropostaDoPedido; vivos: PedidoBeneficio[] }[]
  pessoas: { funcionarioId: string; nome: string; itens: ItemDoPlanoDoAvulso[]; totalCentavos: number }[]
  totalCentavos: number
  semFornecedora: Pick<PropostaDoPedido, 'beneficio' | 'empresaId' | 'empresaNome'>[]
}

export interface BeneficioDoAvulso {
  beneficio: Beneficio
  /** Quem ficou de fora antes de haver proposta, e por quê. */
  foraAntes: ReadonlyMap<string, string>
  propostas: readonly PropostaDoPedido[]
  direitoDe?: DireitoDe
  foraPorque?: ReadonlyMap<string, string | null>
}

const SEM_VALOR = 'sem valor a comprar no período — confira o perfil de benefício ou a convenção da pessoa'
/**
 * Joins two reasons with a semicolon, but skips an empty one and does not repeat an equal one: 'a'
 * with 'a' stays 'a'.
 */
const juntar = (a: string, b: string) => (a && b && a !== b ? `${a}; ${b}` : a || b)

type Compras = Pick<PlanoDoAvulso, 'aCriar' | 'semFornecedora'>

function itensDoBeneficio(entrada: BeneficioDoAvulso, pedidos: readonly PedidoBeneficio[], compras: Compras) {
  const { beneficio, foraAntes, propostas, direitoDe, foraPorque } = entrada
  const deFora = (texto: string): ItemDoPlanoDoAvulso => ({
    beneficio,
    situacao: 'fora',
    dias: 0,
    carregarCentavos: 0,
    texto,
  })
  const itens = new Map([...foraAntes].map(([id, motivo]) => [id, deFora(motivo)]))
  const de = (id: string) => itens.get(id) ?? deFora('')

  for (const proposta of propostas) {
    const { novas, vivos, jaComprados, peloSaldo } = conferirPropostaNoMes(proposta, pedidos, { direitoDe })
    // VT counts as having an operator whatever the proposal holds. The other benefits need one;
    // otherwise their lines become 'pendente' and the company goes to semFornecedora instead of
    // aCriar.
    const temOperadora = beneficio === 'VT' || !!proposta.operadora
    const { empresaId, empresaNome } = proposta
    if (novas.linhas.length && temOperadora) compras.aCriar.push({ beneficio, proposta: novas, vivos })
    else if (novas.linhas.length) compras.semFornecedora.push({ beneficio, empresaId, empresaNome })

    const saldos = new Map(peloSaldo.map(({ funcionarioId, texto }) => [funcionarioId, texto]))
    for (const { funcionarioId: id, dias, carregarCentavos, explicacao } of novas.linhas) {
      const saldo = saldos.has(id) ? ` · já comprado em outro pedido deste mês: ${saldos.get(id)}` : ''
      // A person can be in several proposals of one benefit, so the new item builds on the earlier
      // one. Two VT cards with 20 days each and 10000 and 6000 centavos give 20 days and 16000; in
      // another benefit, 10 and 5 days would give 15.
      itens.set(id, {
        beneficio,
        situacao: temOperadora ? 'entra' : 'pendente',
        // Dois cartões de transporte cobrem os mesmos dias.
        dias: beneficio === 'VT' ? Math.max(de(id).dias, dias) : de(id).dias + dias,
        carregarCentavos: de(id).carregarCentavos + carregarCentavos,
        texto: temOperadora ? explicacao + saldo : 'falta escolher a fornecedora desta empresa',
      })
    }
    // An 'entra' set by this or an earlier proposal is kept; any other situation gives way to
    // 'ja-comprado'.
    for (const { funcionarioId: id, texto } of jaComprados)
      if (de(id).situacao !== 'entra') itens.set(id, { ...deFora(texto), situacao: 'ja-comprado' })
    // Reasons gather on people who are still 'fora'. The includes test keeps a reason that several
    // proposals repeat from showing twice.
    for (const { funcionarioId: id, motivo } of proposta.foraDoPedido)
      if (de(id).situacao === 'fora' && !de(id).texto.includes(motivo.trim()))
        itens.set(id, deFora(juntar(de(id).texto, motivo.trim())))
  }
  return (id: string): ItemDoPlanoDoAvulso => {
    // Reached by people that neither foraAntes nor any proposal mentioned.
    const item = itens.get(id) ?? deFora(foraPorque?.get(id) || SEM_VALOR)
    return item.texto || item.situacao === 'entra' ? item : { ...item, texto: 'valor zero no período' }
  }
}

export function montarPlanoDoAvulso(entrada: {
  porBeneficio: readonly BeneficioDoAvulso[]
  pedidos: readonly PedidoBeneficio[]
  pessoas: readonly { id: string; nome: string }[]
}): PlanoDoAvulso {
  const compras: Compras = { aCriar: [], semFornecedora: [] }
  // This order becomes the order of aCriar and of each person's items. toSorted leaves the
  // caller's array untouched.
  const leitores = entrada.porBeneficio
    .toSorted((a, b) => BENEFICIOS.indexOf(a.beneficio) - BENEFICIOS.indexOf(b.beneficio))
    .map(doBeneficio => itensDoBeneficio(doBeneficio, entrada.pedidos, compras))
  const pessoas = entrada.pessoas.map(({ id, nome }) => {
    const itens = leitores.map(itemDe => itemDe(id))
    // A pending item can carry an amount too, but that amount stays out of the person's total.
    const totalCentavos = itens.reduce(
      (soma, item) => soma + (item.situacao === 'entra' ? item.carregarCentavos : 0),
      0,
    )
    return { funcionarioId: id, nome, itens, totalCentavos }
  })
  return {
    ...compras,
    pessoas: pessoas.sort((a, b) => compararTexto(a.nome, b.nome)),
    totalCentavos: compras.aCriar.reduce((soma, { proposta }) => soma + proposta.totalCentavos, 0),
  }
}
