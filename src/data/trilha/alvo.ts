import { diaBr } from '../calendario/textos'
import { aparado } from '../texto/basico'

const CAMPOS_DO_NOME = [
  'nome',
  'funcionarioNome',
  'prestadorNome',
  'apelido',
  'fornecedorNome',
  'titulo',
  'numero',
  'razaoSocial',
  'descricao',
  'patrimonio',
]
const EVENTOS: ReadonlySet<string> = new Set(['eventos', 'eventos_valores'])

/** O nome com que o registro aparece para quem lê a trilha. */
export function alvoDoRegistro(colecao: string, dados: object | null, docId: string): string {
  if (!dados) return docId
  const campos = dados as Record<string, unknown>
  const local = aparado(campos.localNome)
  const data = aparado(campos.data)
  if (EVENTOS.has(colecao) && (local || data)) return [local, diaBr(data)].filter(Boolean).join(' · ') || docId
  const nome = CAMPOS_DO_NOME.map(campo => aparado(campos[campo])).find(Boolean)
  if (nome) return nome.slice(0, 60)
  if (colecao === 'escoltas') return aparado(campos.codigo) || docId
  // O id de um lançamento da frequência é a pessoa e o dia.
  if (colecao === 'frequencia_ajustes') return diaBr(docId.slice(docId.indexOf('_') + 1)) || docId
  return docId
}
