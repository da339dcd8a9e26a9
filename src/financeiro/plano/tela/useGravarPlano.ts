/*
 * Sends one or more plan changes in a single gravarPlano call, with useGravacao supplying the busy
 * flag; an error's own message wins over the general sentence unless empty.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { gravarPlano, type MudancaNoPlano } from '../gravarPlano'

const frase = (erro: unknown) => (erro as Error).message || 'Não consegui gravar o plano.'

export function useGravarPlano() {
  const { gravar, gravando } = useGravacao({ frase })
  return {
    salvando: gravando,
    /** Responde se gravou. */
    gravar: (...mudancas: MudancaNoPlano[]) =>
      gravar(async () => {
        await gravarPlano(mudancas)
        return 'Plano de contas gravado — vale em todas as telas na hora.'
      }),
  }
}
