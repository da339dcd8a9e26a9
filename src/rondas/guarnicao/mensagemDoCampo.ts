import { ErroDaNuvem } from '@nuvem/comum/erros'
import { temServidor } from '@/data/offline/useTemServidor'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'

const CAIU_NO_MEIO = /network|failed to fetch/i

/** As palavras de uma ação que só o servidor faz, para quem está na rua. */
export function mensagemDoCampo(erro: unknown, comSinal = temServidor()): string {
  if (!comSinal) return 'Sem internet agora. Isso precisa de sinal — tente de novo quando o sinal voltar.'
  const classe = classeDoErro(erro)
  const mensagem = (erro as Error | null)?.message ?? ''
  if (classe === 'unavailable' || classe === 'deadline-exceeded' || CAIU_NO_MEIO.test(mensagem))
    return 'O sinal caiu no meio. Tente de novo.'
  return mensagem.trim() ? `${motivoDoErro(erro)}.` : 'O servidor não respondeu. Tente de novo.'
}

/** Falha já, sem deixar quem está na rua à espera de um pedido que não tem como sair. */
export function exigirSinal(): void {
  if (!temServidor()) throw new ErroDaNuvem('unavailable', 'Sem internet.')
}
