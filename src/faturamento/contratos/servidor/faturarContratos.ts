import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { criarComData } from '@/data/servidor/mesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { normalizarAuditoria } from '../../emitir/configDaAuditoria'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { numerarFatura } from '../../servidor/numerarFatura'
import type { Contrato } from '../../tipos'
import { contratoNoMes } from '../contratoNoMes'
import { planejarFaturamentoRecorrente } from '../faturamentoRecorrente'
import { lerContratoNaMesa } from './contratoNaMesa'

/** A fatura de um mês é de quem o contrato era nele. */
export function alcancaOContrato(ator: Ator, contrato: Contrato, competencia: Mes): boolean {
  const { id, empresaId = '', clienteId = '' } = contratoNoMes(contrato, competencia)
  return estaAoAlcance('contratos', ator, { id, dados: { empresaId, clienteId } })
}

/** Cria a fatura automática do mês de cada contrato; com `ator`, só dos que ele alcança. Repetir não cria outra. */
export async function faturarContratos(banco: Banco, ambiente: string, competencia: Mes, ator?: Ator) {
  const raiz = `orgs/${ambiente}`
  const base = await baseDoAmbiente(banco, ambiente)

  async function faturar(t: Transacao, contratoId: string): Promise<'criada' | 'pulado' | { mesFechado: string }> {
    const mesa = await lerContratoNaMesa(t, raiz, contratoId, [competencia])
    if (!mesa) return 'pulado'
    const { contrato, travas, ...lidos } = mesa
    const auditoria = normalizarAuditoria(travas.cfgFat?.auditoria)
    const historico = { auditoria, historico: lidos.faturas, medicoesDoHistorico: lidos.medicoes }
    const [fatura] = planejarFaturamentoRecorrente(
      { ...lidos, ...historico, contratos: [contrato], competencia },
      base,
    ).criar
    if (!fatura) return 'pulado'
    const { motivo } = podeMexerNoFaturamento({ ...travas, acao: 'criar', competencia })
    if (motivo) return { mesFechado: motivo }
    const emissao = fatura.status === 'Emitida' && (await numerarFatura(t, raiz, fatura.empresaId))
    criarComData({ t, raiz, ator }, 'faturas', { ...fatura, ...emissao })
    return 'criada'
  }

  const contratos = await banco.buscar<Contrato>(`${raiz}/contratos`)
  const falhas: unknown[] = []
  let criadas = 0
  for (const { id } of contratos.filter(contrato => !ator || alcancaOContrato(ator, contrato, competencia))) {
    // Um contrato com defeito não deixa os outros sem fatura.
    const desfecho = await banco.transacao(t => faturar(t, id)).catch(erro => void falhas.push(erro))
    if (typeof desfecho === 'object') return { criadas, mesFechado: desfecho.mesFechado }
    if (desfecho === 'criada') criadas++
  }
  if (falhas.length) throw falhas[0]
  return { criadas, mesFechado: null }
}
