import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { avisarNosTelefones } from '@/comunicacao/telefone/servidor/avisarNosTelefones'
import { horaDoInstante } from '@/data/calendario/fuso'
import { temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'

/** O que só agora chegou de um telefone sem sinal já não é notícia. */
const AINDA_E_NOTICIA_MS = 30 * 60_000

interface Noticia {
  colecao: 'rondas_execucoes' | 'rondas_alteracoes'
  registro: { id: string }
  titulo: string
  guarda: string
  em: string | null
}

/** Só nos telefones: por e-mail, seriam milhares numa noite. */
export async function avisarACentral(
  meios: Meios,
  ambiente: string,
  { colecao, registro, titulo, guarda, em }: Noticia,
): Promise<void> {
  if (Date.now() - Date.parse(em ?? '') > AINDA_E_NOTICIA_MS) return
  const central = await quemAlcanca(meios, ambiente, colecao, registro, quem => temPapel(quem, ...CAMPO))
  await avisarNosTelefones(
    meios,
    ambiente,
    central.map(({ uid }) => uid),
    { titulo, texto: `${guarda}, às ${horaDoInstante(em)}`, tela: 'rondas' },
  )
}
