import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { lerAtorAtual } from '@/sessao/atual'

/** Nenhum, de quem acabou de sair: noutra aba já pode ter entrado outra pessoa, e esta tela ainda ser da anterior. */
export function nucleoDeQuemEntrou() {
  const { usuario } = nuvemAtual().autenticacao
  return usuario && usuario.uid === lerAtorAtual()?.uid ? nuvemAtual().nucleo : null
}
