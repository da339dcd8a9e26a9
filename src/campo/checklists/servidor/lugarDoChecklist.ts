import type { Registro } from '@nuvem/servidor/banco'
import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { ExecucaoChecklist, ModeloChecklist } from '../checklistMotor'

type ComBanco = Pick<Casa, 'banco'>
type OndeSeFez = Pick<ExecucaoChecklist, 'postoId' | 'checklistId'>

/**
 * O cliente do posto em que se fez ou, sem posto, o do modelo. Nunca o que a execução diz: ela vem de um telefone, e
 * mandaria o relatório de um cliente a outro.
 */
async function clienteDaExecucao(
  { banco }: ComBanco,
  raiz: string,
  { postoId, checklistId }: OndeSeFez,
): Promise<string | null> {
  const posto = postoId ? await banco.ler<Posto>(`${raiz}/postos/${postoId}`) : null
  if (posto) return posto.clienteId || null
  const modelo = checklistId ? await banco.ler<ModeloChecklist>(`${raiz}/checklists/${checklistId}`) : null
  return modelo?.clienteId || null
}

/** O posto de um guarda; nulo, se ele trabalha em mais de um. */
async function unicoPostoDe({ banco }: ComBanco, raiz: string, uid: string): Promise<string | null> {
  const perfil = await banco.ler<PerfilDeUsuario>(`${raiz}/usuarios/${uid}`)
  if (perfil?.role !== 'Colaborador') return null
  if (perfil.postoId) return perfil.postoId
  const lotacoes = perfil.funcionarioId
    ? await banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', perfil.funcionarioId]] })
    : []
  const postos = new Set(lotacoes.filter(({ status }) => status === 'Ativo').map(({ postoId }) => postoId))
  return postos.size === 1 ? [...postos][0]! : null
}

/** De quem é o checklist. O de um modelo sem lugar foi feito no posto de quem o preencheu. */
export async function lugarDoChecklist(casa: ComBanco, raiz: string, execucao: Registro<ExecucaoChecklist>) {
  const { funcionarioUid, visivelA = [] } = execucao
  const clienteId = await clienteDaExecucao(casa, raiz, execucao)
  const postoId = execucao.postoId || clienteId ? null : await unicoPostoDe(casa, raiz, funcionarioUid)
  const posto = postoId ? await casa.banco.ler<Posto>(`${raiz}/postos/${postoId}`) : null
  if (!posto) return { clienteId }
  return {
    clienteId: posto.clienteId || null,
    postoId,
    postoNome: posto.nome,
    visivelA: [...new Set([...visivelA, posto.id])],
  }
}
