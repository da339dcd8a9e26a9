import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { criarComData } from '@/data/servidor/mesa'
import type { Posto } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { ContextoDoFaturamento } from '../../emitir/aFaturar'
import { normalizarAuditoria } from '../../emitir/configDaAuditoria'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { comIssDeCadaCidade } from '../../retencoes/lei/issDeCadaCidade'
import { postosDoContratoNoMes } from '../../retencoes/lei/localDaPrestacao'
import { numerarFatura } from '../../servidor/numerarFatura'
import type { Contrato, Fatura } from '../../tipos'
import { clientesQueTeve, contratoNoMes } from '../contratoNoMes'
import { planejarFaturamentoRecorrente } from '../faturamentoRecorrente'
import { lerContratoNaMesa } from './contratoNaMesa'

/** A fatura de um mês é de quem o contrato era nele. */
export function alcancaOContrato(ator: Ator, contrato: Contrato, competencia: Mes): boolean {
  const { id, empresaId = '', clienteId = '' } = contratoNoMes(contrato, competencia)
  return estaAoAlcance('contratos', ator, { id, dados: { empresaId, clienteId } })
}

/** A que nasce emitida já não passa por quem confira de que cidade é o ISS dela. */
async function comOIssDasCidades(
  t: Transacao,
  raiz: string,
  fatura: Fatura,
  { contrato, clientes }: { contrato: Contrato; clientes: readonly Cliente[] },
  contexto: ContextoDoFaturamento,
): Promise<Fatura> {
  if (fatura.status !== 'Emitida' || !fatura.retencoes) return fatura
  const filtros = [['clienteId', 'in', clientesQueTeve(contrato)]] satisfies Filtro[]
  const doCliente = await t.buscar<Posto>(`${raiz}/postos`, { filtros })
  const postosDoContrato = postosDoContratoNoMes(doCliente, contrato.id, fatura.competencia)
  const { gravadas, bloqueio, issPorConferir } = comIssDeCadaCidade(
    { gravadas: fatura.retencoes, avisos: [], pendencias: [], bloqueio: null },
    { competencia: fatura.competencia, postos: postosDoContrato },
    {
      ...contexto,
      contrato,
      postosDoContrato,
      empresa: fatura.empresaId ? await t.ler<Empresa>(`${raiz}/empresas/${fatura.empresaId}`) : null,
      cliente: clientes.find(({ id }) => id === fatura.clienteId) ?? null,
    },
  )
  const achado = bloqueio ?? issPorConferir
  if (!achado) return { ...fatura, retencoes: gravadas ?? undefined }
  return {
    ...fatura,
    status: 'Prevista',
    auditoria: { emTriagem: true, alertaAutomatico: false, achados: [...(fatura.auditoria?.achados ?? []), achado] },
  }
}

/** Cria a fatura automática do mês de cada contrato; com `ator`, só dos que ele alcança. Repetir não cria outra. */
export async function faturarContratos(banco: Banco, ambiente: string, competencia: Mes, ator?: Ator) {
  const raiz = `orgs/${ambiente}`
  const base = await baseDoAmbiente(banco, ambiente)
  const contexto = await lerContextoDoFaturamento(banco, ambiente)

  async function faturar(t: Transacao, contratoId: string): Promise<'criada' | 'pulado' | { mesFechado: string }> {
    const mesa = await lerContratoNaMesa(t, raiz, contratoId, [competencia])
    if (!mesa) return 'pulado'
    const { contrato, travas, ...lidos } = mesa
    const auditoria = normalizarAuditoria(travas.cfgFat?.auditoria)
    const historico = { auditoria, historico: lidos.faturas, medicoesDoHistorico: lidos.medicoes }
    const [planejada] = planejarFaturamentoRecorrente(
      { ...lidos, ...historico, contratos: [contrato], competencia },
      base,
    ).criar
    if (!planejada) return 'pulado'
    const fatura = await comOIssDasCidades(t, raiz, planejada, mesa, contexto)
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
