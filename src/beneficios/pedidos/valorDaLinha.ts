import { inteiro, repartirProporcional } from '@/data/texto/numeros'
import { type AcertoDaLinha, type AcertoNoPedido, type CargaDoMes, type LinhaDoPedido, SEM_POSTO } from './tipos'

type Valores = Pick<LinhaDoPedido, 'dias' | 'carregarCentavos' | 'ajuste' | 'acerto'>

/** O que veio guardado e não é número conta como zero. */
export const entre = (valor: number, minimo: number, maximo: number): number =>
  Math.min(maximo, Math.max(minimo, valor)) || 0

/** Falso para quem passou o mês por acordos de valores diferentes: `valorDiaCentavos` é só o do último. */
export const valemTodosOMesmo = ({ dias, valorDiaCentavos, carregarCentavos }: CargaDoMes): boolean =>
  dias * valorDiaCentavos === carregarCentavos

/** Quantas vezes a própria carga um acerto pode somar a uma linha. */
export const TETO_DO_ACERTO = 2

export const limitesDoAcerto = (carga: number): [minimo: number, maximo: number] => [
  -Math.max(0, carga),
  TETO_DO_ACERTO * Math.max(0, carga),
]

/** Depois do ajuste à mão, antes do acerto da conta corrente. */
export const diasComprados = ({ ajuste, dias }: Valores): number => inteiro(ajuste?.paraDias ?? dias)
export const valorComprado = ({ ajuste, carregarCentavos }: Valores): number =>
  inteiro(ajuste ? ajuste.paraCentavos : carregarCentavos)

/** A parte do acerto que cabe na linha; o resto fica no saldo. */
export function acertoAplicado(linha: Valores): { centavos: number; dias: number } {
  const centavos = inteiro(linha.acerto?.centavos)
  const pedidos = inteiro(linha.acerto?.dias)
  const [minimo, maximo] = limitesDoAcerto(valorComprado(linha))
  if (!pedidos) return { centavos: entre(centavos, minimo, maximo), dias: 0 }
  const dias = entre(pedidos, ...limitesDoAcerto(diasComprados(linha)))
  return { centavos: entre(inteiro((centavos * dias) / pedidos), minimo, Infinity), dias }
}

export const valorNoCartao = (linha: Valores): number => valorComprado(linha) + acertoAplicado(linha).centavos
export const diasNoCartao = (linha: Valores): number => diasComprados(linha) + acertoAplicado(linha).dias

type PorPosto = Record<string, number>

function somarPorPosto(partes: AcertoDaLinha['porPosto']): PorPosto {
  const mapa: PorPosto = {}
  for (const { postoId, centavos } of partes)
    mapa[postoId || SEM_POSTO] = (mapa[postoId || SEM_POSTO] ?? 0) + inteiro(centavos)
  return Object.fromEntries(Object.entries(mapa).filter(([, centavos]) => centavos))
}

function repartir(centavos: number, pesos: PorPosto): AcertoDaLinha['porPosto'] {
  const soma = Object.values(pesos).reduce((a, b) => a + b, 0)
  const mapa = (soma === centavos ? pesos : soma && repartirProporcional(centavos, pesos)) || { [SEM_POSTO]: centavos }
  return Object.entries(mapa).map(([postoId, parte]) => ({ postoId, centavos: parte }))
}

function acertoNoPedido(linha: LinhaDoPedido): AcertoNoPedido | [] {
  const { funcionarioId, acerto } = linha
  if (!funcionarioId || !acerto) return []
  const { mesCorrente: abatimento } = acerto
  const { centavos } = acertoAplicado(linha)
  const abatido = Math.min(0, inteiro(abatimento?.centavos))
  const saldoInteiro = inteiro(acerto.centavos) - abatido
  // Quando não cabe tudo, cede primeiro o abatimento: o fechamento do mês o cobra de qualquer jeito.
  const doMes = entre(centavos - saldoInteiro, abatido, 0)
  const fora = abatimento?.foraDoSistema
  if (!centavos && !doMes && !fora?.previstoCentavos) return []

  const postoId = abatimento?.postoId || SEM_POSTO
  const doSaldo = centavos - doMes
  const postosDoSaldo = somarPorPosto([...(acerto.porPosto ?? []), { postoId, centavos: -abatido }])
  const desconto = inteiro((inteiro(acerto.descontoNaFolhaCentavos) * doSaldo) / saldoInteiro)
  return {
    funcionarioId,
    centavos,
    porPosto: somarPorPosto([...repartir(doSaldo, postosDoSaldo), { postoId, centavos: doMes }]),
    ...(desconto !== 0 && { descontoNaFolhaCentavos: desconto }),
    ...(abatimento && {
      mesCorrente: { competencia: abatimento.competencia, centavos: doMes, postoId, ...(fora && { fora }) },
    }),
  }
}

export const acertosDoPedido = (linhas: readonly LinhaDoPedido[]): AcertoNoPedido[] =>
  linhas.flatMap(acertoNoPedido).sort((a, b) => (a.funcionarioId < b.funcionarioId ? -1 : 1))
