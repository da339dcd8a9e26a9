import { ARTIGOS, artigoDaTela, artigoPorId } from './artigos'
import { AULAS } from './aulas'
import { ROTEIRO_DE_IMPLANTACAO } from './roteiro'
import { TRILHAS } from './trilhas'

/** Tudo o que a ajuda diz, num pedaço só da página, que ninguém baixa antes de precisar. */
export const conteudoDaAjuda = {
  ARTIGOS,
  AULAS,
  TRILHAS,
  ROTEIRO_DE_IMPLANTACAO,
  artigoDaTela,
  artigoPorId,
}
export type ConteudoDaAjuda = typeof conteudoDaAjuda
