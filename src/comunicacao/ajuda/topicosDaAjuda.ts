/*
 * Turns articles, lessons and screens into one flat list of searchable topics, then ranks that
 * list against what a person typed. Each topic carries two normalised texts, a head with its title
 * and a body with the rest, and the search weighs them differently. Building and searching are
 * separate steps, so one list can serve many queries. Scoring goes term by term, adds a bonus for
 * the kind of topic, and prefers topics that match every term.
 */
import type { Artigo } from '@/data/salas/artigo'
import { compararTexto, paraComparar } from '@/data/texto/basico'
import { palavraParecida } from '@/data/texto/palavrasParecidas'
import { type TermoDaBusca, termosDaBusca } from './termos/termosDaBusca'
import type { Aula, TipoDeTopico, TopicoDaAjuda } from './tipos'

export interface TelaNaAjuda {
  chave: string
  rotulo: string
  /** O título da parte do menu. */
  modulo: string
}

const MAIOR_TRECHO = 160

/**
 * Cuts at the last space at or before position 160, so no word is split. When there is no such
 * space the cut falls at exactly 160 characters.
 */
function trechoDe(texto: string): string {
  if (texto.length <= MAIOR_TRECHO) return texto
  const corte = texto.lastIndexOf(' ', MAIOR_TRECHO)
  return `${texto.slice(0, corte > 0 ? corte : MAIOR_TRECHO)}…`
}

const normal = (...textos: readonly string[]) => paraComparar(textos.join(' '))
/**
 * Empty parts are dropped, so an article without a module shows its short title with no loose
 * separator before it.
 */
const emSeguida = (...partes: readonly string[]) => partes.filter(Boolean).join(' › ')

export const tituloCurto = ({ titulo }: Artigo): string => titulo.split(':')[0]!.trim()

/** O que se pode achar na Central de Ajuda: os artigos e cada parte deles, as aulas e as telas. */
export function topicosDaAjuda(
  artigos: readonly Artigo[],
  aulas: readonly Aula[],
  telas: readonly TelaNaAjuda[],
  moduloDasTelas?: (chaves: readonly string[]) => string | undefined,
): TopicoDaAjuda[] {
  const porChave = new Map(telas.map(tela => [tela.chave, tela]))
  // Only the first screen decides the module when the callback is absent or gives nothing. With no
  // known screen the result is an empty string, which lets callers put in their own default, such
  // as "Ajuda" or "Aulas".
  const moduloDe = (chaves: readonly string[]) =>
    moduloDasTelas?.(chaves) || (porChave.get(chaves[0] ?? '')?.modulo ?? '')

  const dosArtigos = artigos.flatMap(artigo => {
    const { id, titulo, resumo, telas, tarefas, perguntas = [], problemas = [] } = artigo
    const modulo = moduloDe(telas)
    const doArtigo = [titulo, ...(artigo.palavras ?? [])]
    const onde = emSeguida(modulo, tituloCurto(artigo))
    // The article's title and keywords go into the body of each part. A search for the article's
    // subject thus also finds its tasks, at the lower body weight. The position is the index
    // within the article's own list, so reordering tasks changes their ids.
    const parte = (tipo: TipoDeTopico, posicao: number, titulo: string, trecho: string, corpo: readonly string[]) => ({
      id: `${tipo}:${id}:${posicao}`,
      tipo,
      titulo,
      onde,
      trecho: trechoDe(trecho),
      artigoId: id,
      posicao,
      cabeca: normal(titulo),
      corpo: normal(...corpo, ...doArtigo),
    })
    const inteiro: TopicoDaAjuda = {
      id: `artigo:${id}`,
      tipo: 'artigo',
      titulo,
      onde: modulo || 'Ajuda',
      trecho: trechoDe(resumo),
      artigoId: id,
      cabeca: normal(...doArtigo),
      corpo: normal(resumo),
    }
    return [
      inteiro,
      ...tarefas.map(({ titulo, passos, dica = '' }, i) =>
        parte('tarefa', i, titulo, passos.slice(0, 2).join(' '), [...passos, dica]),
      ),
      ...perguntas.map(({ pergunta, resposta }, i) => parte('pergunta', i, pergunta, resposta, [resposta])),
      ...problemas.map(({ sintoma, oQueFazer }, i) => parte('problema', i, sintoma, oQueFazer, [oQueFazer])),
    ]
  })

  const dasAulas = aulas.map(
    ({ id, titulo, resumo, para, telas, endereco, partes }): TopicoDaAjuda => ({
      id: `aula:${id}`,
      tipo: 'aula',
      titulo,
      onde: `${moduloDe(telas) || 'Aulas'} › Aula com narração`,
      trecho: resumo,
      endereco,
      cabeca: normal(titulo),
      corpo: normal(resumo, para, ...partes.map(parte => parte.titulo)),
    }),
  )

  const dasTelas = telas.map(
    ({ chave, rotulo, modulo }): TopicoDaAjuda => ({
      id: `tela:${chave}`,
      tipo: 'tela',
      titulo: rotulo,
      onde: `${modulo} › Abrir a tela`,
      trecho: `A tela "${rotulo}", no menu ${modulo}.`,
      tela: chave,
      cabeca: normal(rotulo),
      corpo: normal(modulo),
    }),
  )
  return [...dosArtigos, ...dasAulas, ...dasTelas]
}

/** Quem procura ajuda quer saber fazer: a tarefa vem antes do artigo que a contém. */
const PREMIO_DO_TIPO: Record<TipoDeTopico, number> = {
  tarefa: 5,
  artigo: 4,
  problema: 3,
  pergunta: 3,
  aula: 2,
  tela: 1,
}
/**
 * A hit in the title outweighs the bonus by type: a screen matched whole in the title gets 10 + 1,
 * while a task matched whole only in the body gets 2 + 5.
 */
const PESO_DA_CABECA = 10
const PESO_DO_CORPO = 2

const INTEIRA = 1
const SO_O_COMECO = 0.8
/** "Desligar uma pessoa" responde melhor a "mandar embora" do que "Desfazer um desligamento". */
const SINONIMO_NO_COMECO = 0.7
const SINONIMO = 0.6
const PARECIDA = 0.4

/** De 0 a 1: quanto o termo, ou um sinônimo dele, está neste texto. */
function valorNoTexto({ digitado, alts, ultimo }: TermoDaBusca, texto: string, doTexto: readonly string[]): number {
  // The spaces around the text let the first and last words be matched as whole words too. Checks
  // run from strongest to weakest and the first hit decides, so values do not add up.
  const entre = ` ${texto} `
  if (entre.includes(` ${digitado} `)) return INTEIRA
  // One or two letters are too vague to count as the start of a word, except in the term marked as
  // last.
  if ((ultimo || digitado.length >= 3) && entre.includes(` ${digitado}`)) return SO_O_COMECO
  if (alts.some(alt => entre.startsWith(` ${alt} `))) return SINONIMO_NO_COMECO
  if (alts.some(alt => entre.includes(` ${alt} `))) return SINONIMO
  return doTexto.some(palavra => palavraParecida(digitado, palavra)) ? PARECIDA : 0
}

export interface TopicoAchado {
  topico: TopicoDaAjuda
  nota: number
  /** Tem tudo o que se digitou. */
  completo: boolean
}

/** Os que têm todas as palavras; sem nenhum assim, os que têm ao menos metade delas. */
export function buscarTopicos(consulta: string, topicos: readonly TopicoDaAjuda[], limite = 40): TopicoAchado[] {
  const termos = termosDaBusca(consulta)
  if (!termos.length) return []
  const pesados = topicos.map(topico => {
    const daCabeca = topico.cabeca.split(' ')
    const doCorpo = topico.corpo.split(' ')
    let achados = 0
    let nota = 0
    for (const termo of termos) {
      const naCabeca = valorNoTexto(termo, topico.cabeca, daCabeca)
      // The body is consulted only when the title gave nothing. Even a merely similar word in the
      // title (0.4 × 10 = 4) is worth more than an exact one in the body (2).
      const noCorpo = naCabeca ? 0 : valorNoTexto(termo, topico.corpo, doCorpo)
      if (naCabeca || noCorpo) achados++
      nota += naCabeca * PESO_DA_CABECA + noCorpo * PESO_DO_CORPO
    }
    // The bonus needs at least one hit, otherwise topics with no match would still score. For a
    // task with one whole word in the title and a synonym in the body: 10 + 1.2 + 5 = 16.2.
    return { topico, achados, nota: nota + (achados ? PREMIO_DO_TIPO[topico.tipo] : 0) }
  })
  const completos = pesados.filter(({ achados }) => achados === termos.length)
  // Rounded up, so three terms require two hits and a single term requires one.
  const metade = Math.ceil(termos.length / 2)
  return (completos.length ? completos : pesados.filter(({ achados }) => achados >= metade))
    .sort((a, b) => b.nota - a.nota || compararTexto(a.topico.titulo, b.topico.titulo))
    .slice(0, limite)
    .map(({ topico, nota, achados }) => ({ topico, nota, completo: achados === termos.length }))
}
