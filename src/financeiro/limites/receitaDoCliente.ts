import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { inteiroPositivo } from '@/data/texto/numeros'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { contratoVigenteNaCompetencia } from '../margens/mesDoContrato'
import type { OrigemDaReceita } from './tipos'

export const MESES_DA_MEDIA = 3

export interface ReceitaDoCliente {
  centavos: number
  origem: OrigemDaReceita
}

interface Pedido {
  clienteId: string
  faturas?: readonly Fatura[]
  contratos?: readonly Contrato[]
  mes: Mes
}

const somar = (valores: readonly number[]) => valores.reduce((soma, valor) => soma + valor, 0)

export function receitaDoClienteNoMes({ clienteId, faturas = [], contratos = [], mes }: Pedido): ReceitaDoCliente {
  const dele = faturas.filter(fatura => fatura.clienteId === clienteId && faturaEmitidaOuPaga(fatura))
  const faturadoEm = (um: Mes) => somar(dele.filter(fatura => competenciaDaFatura(fatura) === um).map(brutoDaFatura))
  const faturado = faturadoEm(mes)
  if (faturado > 0) return { centavos: faturado, origem: 'faturas' }
  const contratado = somar(
    contratos
      .filter(contrato => contrato.clienteId === clienteId && contratoVigenteNaCompetencia(contrato, mes))
      .map(({ valorMensalCentavos }) => inteiroPositivo(valorMensalCentavos)),
  )
  if (contratado > 0) return { centavos: contratado, origem: 'contrato' }
  const antes = Array.from({ length: MESES_DA_MEDIA }, (_, i) => faturadoEm(mesAnterior(mes, i + 1))).filter(v => v > 0)
  return antes.length
    ? { centavos: Math.round(somar(antes) / antes.length), origem: 'media' }
    : { centavos: 0, origem: 'nenhuma' }
}
