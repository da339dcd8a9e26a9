import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { planejarFaturamentoRecorrente } from '../contratos/faturamentoRecorrente'
import type { Contrato, Fatura } from '../tipos'
import { comCredito, emitidaEm, mesesAtras, recebidaEm } from './historia'

const MESES_FATURADOS = 24
const GLOSA = { motivo: 'glosa', descricao: 'Dois turnos descobertos, apontados pelo fiscal', valorCentavos: 480_00 }

/** O cliente a cobrar. Nos seus vencimentos, de mês em mês, cabe sempre ao menos um neste prazo. */
const INADIMPLENTE = 'cliente-02'
const DIAS_SEM_PAGAR = 40

function diaDoPagamento({ contratoId, clienteId, dataVencimento }: Fatura, haMeses: number, hoje: Dia): Dia | null {
  const vencimento = dataVencimento!
  const sorteio = criarSorteio(`pagamento ${contratoId} ${haMeses}`)
  if (clienteId === INADIMPLENTE && vencimento > somarDias(hoje, -DIAS_SEM_PAGAR)) return null
  const comAtraso = somarDias(vencimento, sorteio.inteiro(6, 25))
  // O atraso que ainda duraria hoje não aconteceu.
  return haMeses > 1 && sorteio.chance(0.08) && comAtraso < hoje
    ? comAtraso
    : somarDias(vencimento, -sorteio.inteiro(0, 2))
}

function comODesfecho(prevista: Fatura, haMeses: number, hoje: Dia): Fatura | [] {
  // A medição está atestada, e falta gerar a fatura dela.
  if (prevista.contratoId === CONTRATO_DE_EXEMPLO.aMedir && haMeses === 1) return []
  const sorteio = criarSorteio(`${prevista.contratoId} ${haMeses}`)
  const emissao = `${mesesAtras(hoje, haMeses - 1)}-0${haMeses === 1 ? 1 : sorteio.inteiro(1, 4)}`
  const emitida = emitidaEm(prevista, emissao)
  const fatura = haMeses > 1 && sorteio.chance(0.03) ? comCredito(emitida, GLOSA) : emitida
  const pagamento = diaDoPagamento(fatura, haMeses, hoje)
  return pagamento && pagamento < hoje ? recebidaEm(fatura, pagamento) : fatura
}

/** O que a rotina criou em cada dia 1º, emitido e recebido: do último mês falta uma, e um cliente deixou de pagar. */
export function faturasMensais(hoje: Dia, dosContratos: readonly Contrato[], clientes: readonly Cliente[]): Fatura[] {
  const contratos = dosContratos.map(um => ({ ...um, faturamento: { ...um.faturamento, automatico: true } }))
  return Array.from({ length: MESES_FATURADOS }, (_, i) => MESES_FATURADOS - i).flatMap(haMeses => {
    const mes = { competencia: mesesAtras(hoje, haMeses), hoje: `${mesesAtras(hoje, haMeses - 1)}-01` }
    const { criar } = planejarFaturamentoRecorrente({ ...mes, contratos, clientes, faturas: [], medicoes: [] })
    return criar.flatMap(prevista => comODesfecho(prevista, haMeses, hoje))
  })
}
