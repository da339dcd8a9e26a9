import type { Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaMaisAntigoSemSinal } from '@/data/offline/antesDeMudar'
import { naData } from '@/data/passado/passado'
import { lotacoesVividas, lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { ExecucaoChecklist, ModeloChecklist } from '../checklistMotor'

type ComBanco = Pick<Meios, 'banco'>
type OndeSeFez = Pick<ExecucaoChecklist, 'postoId' | 'checklistId' | 'data'>

/** É o telefone que diz o dia: sem limite, escolheria um cliente que o posto já não tem há muito. */
function diaAceito(dito: unknown): Dia {
  const agora = hoje()
  const limite = diaMaisAntigoSemSinal()
  if (!ehDiaIso(dito) || dito > agora) return agora
  return dito < limite ? limite : dito
}

/** Como era no dia em que se fez: o que chega tarde não é do cliente que o posto tem agora. */
async function lerPosto({ banco }: ComBanco, raiz: string, id: string, dia: Dia): Promise<Posto | null> {
  const posto = await banco.ler<Posto>(`${raiz}/postos/${id}`)
  return posto && naData(posto, dia)
}

/**
 * O cliente do posto em que se fez ou, sem posto, o do modelo. Nunca o que a execução diz: ela vem de um telefone, e
 * mandaria o relatório de um cliente a outro.
 */
async function clienteDaExecucao(
  meios: ComBanco,
  raiz: string,
  { postoId, checklistId, data }: OndeSeFez,
): Promise<string | null> {
  const posto = postoId ? await lerPosto(meios, raiz, postoId, data) : null
  if (posto) return posto.clienteId || null
  const modelo = checklistId ? await meios.banco.ler<ModeloChecklist>(`${raiz}/checklists/${checklistId}`) : null
  return modelo?.clienteId || null
}

/** O posto de um guarda nesse dia; nulo, se ele trabalhava em mais de um. */
async function unicoPostoDe({ banco }: ComBanco, raiz: string, uid: string, dia: Dia): Promise<string | null> {
  const perfil = await banco.ler<PerfilDeUsuario>(`${raiz}/usuarios/${uid}`)
  if (perfil?.role !== 'Colaborador') return null
  if (perfil.postoId) return perfil.postoId
  const lotacoes = perfil.funcionarioId
    ? await banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', perfil.funcionarioId]] })
    : []
  const vividos = new Set(lotacoesVividas(lotacoes).map(({ postoId }) => postoId))
  const [postoId, ...outros] = [...vividos].filter(id => lotadosNoDia(lotacoes, id, dia).length)
  return (!outros.length && postoId) || null
}

/** De quem é o checklist. O de um modelo sem lugar foi feito no posto de quem o preencheu. */
export async function lugarDoChecklist(meios: ComBanco, raiz: string, execucao: Registro<ExecucaoChecklist>) {
  const { funcionarioUid, visivelA = [] } = execucao
  const data = diaAceito(execucao.data)
  const clienteId = await clienteDaExecucao(meios, raiz, { ...execucao, data })
  const postoId = execucao.postoId || clienteId ? null : await unicoPostoDe(meios, raiz, funcionarioUid, data)
  const posto = postoId ? await lerPosto(meios, raiz, postoId, data) : null
  if (!posto) return { clienteId }
  return {
    clienteId: posto.clienteId || null,
    postoId,
    postoNome: posto.nome,
    visivelA: [...new Set([...visivelA, posto.id])],
  }
}
