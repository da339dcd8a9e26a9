import { lerFalha } from './falha'

/** Como cada navegador diz que um pedaço do sistema não veio: a versão dele saiu do ar, ou a conexão caiu a meio. */
const PEDACO_QUE_NAO_VEIO =
  /dynamically imported module|importing a module script failed|unable to preload css|loading (?:css )?chunk|valid javascript mime type/i

/** O navegador não volta a pedir o arquivo que uma vez faltou: tentar de novo, na mesma página, falha sempre. */
export const NAO_CHEGOU_INTEIRA =
  'Esta parte do sistema não chegou inteira a este aparelho. Salve o que estiver fazendo e, com internet, recarregue a página.'

export const faltouUmPedaco = (erro: unknown): boolean => PEDACO_QUE_NAO_VEIO.test(lerFalha(erro).frase)
