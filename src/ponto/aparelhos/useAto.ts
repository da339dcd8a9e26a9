/*
 * Wraps a single action with its success and failure messages, and tells through `ocupado` whether
 * one is running.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { motivoDoErro } from '@/sessao/erros/frases'

/** Para os atos de uma linha só: `oQueSeFazia` completa "Não consegui …". */
export function useAto() {
  const { gravar, gravando } = useGravacao({
    frase: (erro, oQueSeFazia) => `Não consegui ${oQueSeFazia}: ${motivoDoErro(erro)}.`,
  })
  const fazer = (ato: () => Promise<unknown>, sucesso: string, oQueSeFazia: string, qual?: string): Promise<boolean> =>
    gravar(
      async () => {
        // The success text is returned only after the action resolves; a rejection goes on to
        // `gravar`.
        await ato()
        return sucesso
      },
      oQueSeFazia,
      qual,
    )
  return { ocupado: gravando, fazer }
}
