import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { planejarFaturamentoRecorrente } from '../contratos/faturamentoRecorrente'
import type { Contrato, Fatura } from '../tipos'
import { comCredito, emitidaEm, mesesAtras, recebidaEm } from './historia'

const MESES_FATURADOS = 24
const INADIMPLENTE = 'contrato-09'
const SEMPRE_ATRASA = CONTRATO_DE_EXEMPLO.aReajustar
const GLOSA = { motivo: 'glosa', descricao: 'Dois turnos descobertos, apontados pelo fiscal', valorCentavos: 480_00 }

function comODesfecho(prevista: Fatura, haMeses: number, hoje: Dia): Fatura | [] {
  const { contratoId } = prevista
  const sorteio = criarSorteio(`${contratoId} ${haMeses}`)
  if (contratoId === CONTRATO_DE_EXEMPLO.semAutomatico && haMeses <= 2) return []
  const doOrgao = contratoId === CONTRATO_DE_EXEMPLO.orgaoFederal
  if (haMeses === 1 && prevista.status === 'Prevista' && !doOrgao) {
    const vez = sorteio.inteiro(1, 10)
    if (vez <= 4) return vez === 1 ? [] : prevista
  }
  const emissao = `${mesesAtras(hoje, haMeses - 1)}-0${haMeses === 1 ? 1 : sorteio.inteiro(1, 4)}`
  const emitida = emitidaEm(prevista, emissao)
  const fatura = haMeses > 1 && sorteio.chance(0.03) ? comCredito(emitida, GLOSA) : emitida
  const devendo = (contratoId === INADIMPLENTE && haMeses <= 4) || (doOrgao && haMeses <= 2)
  if (devendo || (haMeses === 1 && sorteio.chance(0.4))) return fatura
  const pagamento = somarDias(
    fatura.dataVencimento!,
    sorteio.chance(0.08) || contratoId === SEMPRE_ATRASA ? sorteio.inteiro(6, 25) : sorteio.inteiro(0, 2),
  )
  return pagamento < hoje ? recebidaEm(fatura, pagamento) : fatura
}

/** O que a rotina teria criado em cada dia 1º. Do último mês, parte ainda é prevista, e parte nem isso. */
export function faturasMensais(hoje: Dia, dosContratos: readonly Contrato[], clientes: readonly Cliente[]): Fatura[] {
  const contratos = dosContratos.map(um => ({ ...um, faturamento: { ...um.faturamento, automatico: true } }))
  return Array.from({ length: MESES_FATURADOS }, (_, i) => MESES_FATURADOS - i).flatMap(haMeses => {
    const mes = { competencia: mesesAtras(hoje, haMeses), hoje: `${mesesAtras(hoje, haMeses - 1)}-01` }
    const { criar } = planejarFaturamentoRecorrente({ ...mes, contratos, clientes, faturas: [], medicoes: [] })
    return criar.flatMap(prevista => comODesfecho(prevista, haMeses, hoje))
  })
}
