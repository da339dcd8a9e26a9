import type { Artigo } from '@/data/salas/artigo'
import type { AcaoDaBusca, EntradaDeTela } from './tipos'

/** Onde se pode mostrar a tarefa: por cima da tela dela, na Central de Ajuda, ou em lugar nenhum. */
export interface OndeMostrar {
  painel: boolean
  central: boolean
}

const ENTRE_ASPAS = /"([^"]+)"/g

function caminhoDaTarefa(tela: string, artigo: string, n: number, { painel, central }: OndeMostrar): string {
  const id = encodeURIComponent(artigo)
  const foco = `tarefa-${n}`
  if (painel) return `${tela}${tela.includes('?') ? '&' : '?'}ajudaArtigo=${id}&ajudaFoco=${foco}`
  return central ? `/app/central-ajuda?artigo=${id}&foco=${foco}` : tela
}

/** Cada tarefa de um artigo, levando à tela dele que esta pessoa abre; sem nenhuma, o artigo não dá nada. */
export const acoesDosArtigos = (
  artigos: readonly Artigo[],
  telasPorChave: ReadonlyMap<string, EntradaDeTela>,
  onde: OndeMostrar,
): AcaoDaBusca[] =>
  artigos.flatMap(({ id, titulo, palavras = [], telas, tarefas, perguntas = [], problemas = [] }) => {
    const tela = telas.map(chave => telasPorChave.get(chave)).find(achada => achada !== undefined)
    if (!tela) return []
    const duvidas = [
      ...perguntas.flatMap(({ pergunta, resposta }) => [pergunta, resposta]),
      ...problemas.flatMap(({ sintoma, oQueFazer }) => [sintoma, oQueFazer]),
    ].join(' ')
    return tarefas.map((tarefa, n): AcaoDaBusca => {
      const literal = [...tarefa.passos, tarefa.dica ?? ''].join(' ')
      return {
        id: `acao:${id}:${n}`,
        grupo: 'acoes',
        rotulo: tarefa.titulo,
        apoio: `${tela.onde} › ${tela.rotulo}`,
        caminho: caminhoDaTarefa(tela.caminho, id, n, onde),
        chave: tela.chave,
        familia: id,
        procura: [...palavras, titulo, tela.rotulo].join(' '),
        rotulos: [...literal.matchAll(ENTRE_ASPAS)].map(([, rotulo]) => rotulo).join(' '),
        literal,
        perguntas: duvidas,
      }
    })
  })
