import { type Dia, diasEntre, ehDiaIso, type Periodo } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { naData } from '@/data/passado/passado'
import type { Fatura } from '@/faturamento/tipos'
import type { SessaoDeConciliacao } from '../../conciliacao/casar/tipos'
import { entraNoCaixa } from '../../contas/formularioDaConta'
import { type ContaFinanceira, saldoConhecido, type Transferencia } from '../../contas/tipos'
import type { CategoriaFinanceira } from '../../plano/planoDeContas'
import { abrirRateios } from '../../rateio'
import { catalogoDeCategorias, entraNaConta, fatosDaDespesa, fatosDaFatura, fatosDaTransferencia } from '../motor/fatos'

/** O saldo conhecido de uma conta ao fim de um dia. */
export interface PontoDeSaldo {
  contaId: string
  em: Dia
  valorCentavos: number
}

/** Os títulos e as transferências vêm de todas as empresas, e desde `inicioDosMovimentos`. */
export interface DadosDosSaldos {
  contas: readonly ContaFinanceira[]
  pontos: readonly PontoDeSaldo[]
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  transferencias: readonly Transferencia[]
  categorias?: readonly CategoriaFinanceira[]
}

/** Um por conta e dia, em ordem de data; no mesmo dia, vale o do banco, e mais ainda o que está na conta. */
export function pontosDeSaldo(
  contas: readonly ContaFinanceira[],
  conciliacoes: readonly Pick<SessaoDeConciliacao, 'contaId' | 'saldoEm' | 'saldoCentavos'>[],
): PontoDeSaldo[] {
  const pontos = [
    ...contas.flatMap(({ id, saldoDigitado }) => (saldoDigitado ? { ...saldoDigitado, contaId: id } : [])),
    ...conciliacoes.map(({ contaId, saldoEm, saldoCentavos }) => ({
      contaId,
      em: saldoEm,
      valorCentavos: saldoCentavos,
    })),
    ...contas.flatMap(({ id, saldo }) => {
      const conhecido = saldo && saldoConhecido(saldo)
      return { contaId: id, em: conhecido?.em, valorCentavos: conhecido?.valorCentavos }
    }),
  ].filter((ponto): ponto is PontoDeSaldo => ehDiaIso(ponto.em) && Number.isFinite(ponto.valorCentavos))
  const porDia = new Map(pontos.map(ponto => [`${ponto.contaId}|${ponto.em}`, ponto]))
  return [...porDia.values()].sort((a, b) => a.em.localeCompare(b.em))
}

export const emUsoNoDia = (conta: ContaFinanceira, dia: Dia): boolean => naData(conta, dia).ativo !== false

/** As que estão em uso agora ou, de um período, as que estavam quando ele começou ou acabou. */
export const contasDoCaixa = (
  contas: readonly ContaFinanceira[],
  empresaId?: string | null,
  periodo?: Periodo,
): ContaFinanceira[] =>
  contas.filter(
    conta =>
      (periodo ? [periodo.de, periodo.ate].some(dia => emUsoNoDia(conta, dia)) : conta.ativo !== false) &&
      entraNoCaixa(conta) &&
      passaNaEmpresa(conta.empresaId, empresaId),
  )

/** No empate, o mais antigo. */
function pontoMaisPerto(pontos: readonly PontoDeSaldo[], dia: Dia): PontoDeSaldo {
  const distancia = ({ em }: PontoDeSaldo) => Math.abs(diasEntre(em, dia) ?? 0) + (em > dia ? 0.5 : 0)
  return pontos.reduce((melhor, ponto) => (distancia(ponto) < distancia(melhor) ? ponto : melhor))
}

/** Desde quando é preciso ler as baixas para saber o saldo destas contas deste dia em diante. */
export function inicioDosMovimentos(
  contas: readonly ContaFinanceira[],
  pontos: readonly PontoDeSaldo[],
  dia: Dia,
): Dia {
  const porConta = agruparPor(pontos, ({ contaId }) => contaId)
  const partidas = contas.flatMap(({ id }) => (porConta.has(id) ? pontoMaisPerto(porConta.get(id)!, dia).em : []))
  return [dia, ...partidas].sort()[0]!
}

function movimentosPorConta({ contas, faturas, despesas, transferencias, categorias }: DadosDosSaldos) {
  const contexto = { regime: 'caixa', modo: 'realizado', hoje: '', catalogo: catalogoDeCategorias(categorias) } as const
  const contasPorId = mapaPorId(contas)
  const fatos = [
    ...faturas.flatMap(fatura => fatosDaFatura(fatura, contexto)),
    ...abrirRateios(despesas).despesas.flatMap(linha => fatosDaDespesa(linha, contexto).fatos),
    ...transferencias.flatMap(transferencia => fatosDaTransferencia(transferencia, contasPorId)),
  ]
  const porConta = new Map<string, Map<Dia, number>>(contas.map(({ id }) => [id, new Map()]))
  for (const fato of fatos) {
    const porDia = porConta.get(fato.contaBancariaId ?? '')
    porDia?.set(fato.data, (porDia.get(fato.data) ?? 0) + (entraNaConta(fato) ? 1 : -1) * fato.valorCentavos)
  }
  return porConta
}

/** O saldo de uma conta ao fim de um dia: o conhecido mais próximo, levado até lá pelas baixas. Nulo se não há nenhum. */
export function saldosDasContas(dados: DadosDosSaldos): (contaId: string, dia: Dia) => number | null {
  const pontos = agruparPor(dados.pontos, ({ contaId }) => contaId)
  const movimentos = movimentosPorConta(dados)
  return (contaId, dia) => {
    const daConta = pontos.get(contaId)
    if (!daConta) return null
    const { em, valorCentavos } = pontoMaisPerto(daConta, dia)
    let saldo = valorCentavos
    for (const [data, centavos] of movimentos.get(contaId) ?? [])
      saldo += centavos * (Number(data <= dia) - Number(data <= em))
    return saldo
  }
}

/** O que as baixas e as transferências moveram nas contas que não são caixa, como a que o cliente retém até as férias da equipe. */
export function movidoForaDoCaixa(dados: DadosDosSaldos, { de, ate }: Periodo, empresaId?: string | null) {
  const deFora = dados.contas.filter(conta => !entraNoCaixa(conta) && passaNaEmpresa(conta.empresaId, empresaId))
  if (!deFora.length) return []
  const movimentos = movimentosPorConta(dados)
  return deFora
    .map(({ id, apelido }) => ({
      apelido,
      centavos: somaDe([...movimentos.get(id)!], ([dia, centavos]) => (de <= dia && dia <= ate ? centavos : 0)),
    }))
    .filter(({ centavos }) => centavos)
}
