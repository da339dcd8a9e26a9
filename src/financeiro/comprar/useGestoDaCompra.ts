import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { motivoDoErro } from '@/sessao/erros/frases'

const frase = (erro: unknown, seFalhar: string) => `${seFalhar} ${motivoDoErro(erro)}.`

/** Um botão de cada vez. O gesto responde o aviso do que fez, ou nada, se a pessoa desistiu. */
export function useGestoDaCompra() {
  const { gravar, gravando } = useGravacao({ frase })
  const fazer = (seFalhar: string, gesto: () => Promise<string | undefined>) =>
    gravar(async () => (await gesto()) ?? null, seFalhar)
  return { ocupado: gravando, fazer }
}
