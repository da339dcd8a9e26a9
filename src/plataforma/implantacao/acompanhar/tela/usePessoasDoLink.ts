/*
 * Gives the screen one function for changing the people of a link, which resolves to whether the
 * change went through. A refusal by the local check goes straight to `mostrarErro`; one from the
 * server is thrown so that `gravar` handles it.
 */
import { recusa } from '@nuvem/comum/erros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { LinkDaImplantacao } from '../../colecoes'
import { implantacaoAcao } from '../chamadas'
import { aplicarMudancaNasPessoas, type MudancaNasPessoas } from '../pessoasDoLink'

/** Confere a mudança aqui, para responder na hora, e manda-a ao servidor, que a confere outra vez. */
export function usePessoasDoLink(link: LinkDaImplantacao, mostrarErro: (frase: string) => void) {
  const { gravar, gravando } = useGravacao({ mostrarErro })
  const { orgId, setor } = link
  async function mudar(mudanca: MudancaNasPessoas, frase: string): Promise<boolean> {
    // Only the verdict is used. The locally changed list is dropped, so the screen changes when a
    // new `link` arrives.
    const feita = aplicarMudancaNasPessoas(link, mudanca)
    if (!feita.ok) {
      mostrarErro(feita.erro || 'Confira.')
      return false
    }
    return gravar(
      async () => {
        // The server can refuse with a normal reply that carries `erro`. Without the throw,
        // `gravar` would take it as done and receive the success sentence.
        const { erro } = await implantacaoAcao({ acao: 'pessoas', orgId, setor, mudanca: comoEnviar(mudanca) })
        if (erro) throw recusa(erro)
        return frase
      },
      'mudar as pessoas do link',
      JSON.stringify(mudanca),
    )
  }
  return { mudar, gravando }
}

/**
 * An addition gets a fresh array for `pessoas`, so the request does not share the caller's; other
 * changes go as they are.
 */
const comoEnviar = (mudanca: MudancaNasPessoas) =>
  mudanca.op === 'adicionar' ? { ...mudanca, pessoas: [...mudanca.pessoas] } : mudanca
