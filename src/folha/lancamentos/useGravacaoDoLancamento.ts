import { recusarSe } from '@nuvem/comum/erros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Gravados } from './tipos'

const frase = (erro: unknown): string =>
  classeDoErro(erro) === 'failed-precondition' ? mensagemDeErro(erro) : `Não gravou: ${mensagemDeErro(erro)}`

/** Um lançamento levado ao servidor, que responde a cada um com o que tem contra ele. */
export function useGravacaoDoLancamento() {
  const { gravando, gravar } = useGravacao({ frase })
  const lancar = (pedir: () => Promise<Gravados>, sucesso: string) =>
    gravar(async () => {
      const { recusas } = await pedir()
      recusarSe(recusas[0]?.erro)
      return sucesso
    })
  return { gravando, lancar }
}
