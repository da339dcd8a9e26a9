import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { avisarNosTelefones } from '@/comunicacao/telefone/servidor/avisarNosTelefones'
import type { Ator } from '@/sessao/permissoes/ator'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import { cuidaDasEscoltas } from '../direitos'
import type { Escolta } from '../tipos'
import { estaNaRua } from '../vocabulario'

const guarnicaoNaRua = (escolta: Registro<Escolta>): readonly string[] | null =>
  estaNaRua(escolta) ? (escolta.equipeUids ?? []) : null

/** As missões em andamento em que está esta pessoa: pergunta-se a cada posição de cada telefone da empresa. */
export async function missoesNaRua(banco: Banco, ambiente: string, uid?: string): Promise<string[]> {
  const guarnicoes = await banco.naMemoria<Escolta, readonly string[]>(`orgs/${ambiente}/escoltas`, guarnicaoNaRua)
  return [...guarnicoes].flatMap(([id, uids]) => (uid === undefined || uids.includes(uid) ? [id] : []))
}

/** Toca nos telefones da central; `soGerencia`, quando ninguém dela respondeu a tempo. */
export async function chamarACentral(
  meios: Meios,
  ambiente: string,
  escolta: Escolta,
  { titulo, texto }: { titulo: string; texto: string },
  soGerencia = false,
): Promise<void> {
  const pode = (quem: Ator) => cuidaDasEscoltas(quem) && (!soGerencia || quem.role === 'Admin')
  const pessoas = await quemAlcanca(meios, ambiente, 'escoltas', { ...escolta }, pode)
  await avisarNosTelefones(
    meios,
    ambiente,
    pessoas.map(({ uid }) => uid),
    { titulo, texto, tela: 'escoltas' },
  )
}
