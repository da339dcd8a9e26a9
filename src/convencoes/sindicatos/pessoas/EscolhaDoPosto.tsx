/*
 * Lets an editor pick which of several candidate conventions holds at the person's post. A choice
 * runs escolher inside gravar, which finds the instrument, asks from when it counts and hands the
 * answer to gravarEscolhaDoPosto. What is written belongs to the post, not to the person on the
 * row.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { oQueSeguiam } from '../instrumentos/quemSegue'
import { CampoDeEscolha } from '../pecas'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { gravarEscolhaDoPosto } from './gravarEscolhaDoPosto'
import type { LinhaDaPessoa } from './linhasDasPessoas'

/** Só aparece onde mais de uma convenção cobre o lugar. */
export function EscolhaDoPosto({ tela, linha }: { tela: TelaDosSindicatos; linha: LinhaDaPessoa }) {
  const { gravar } = useGravacao()
  const { r, postoId, postoNome } = linha
  if (!tela.pode.editar || !postoId || r.candidatos.length < 2) return null

  async function escolher(id: string): Promise<string | null> {
    const { instrumentos } = tela.regua
    const escolhida = instrumentos.find(instrumento => instrumento.id === id)
    // An unknown id, or the instrument already followed, ends here before any question. postoId is
    // tested again because TypeScript does not carry the narrowing above into a function
    // declaration.
    if (!postoId || !escolhida || id === r.instrumento?.id) return null
    // The list as it would be after the choice, used only to work out valia; the write builds its
    // own change.
    const postosQueEscolheram = [...(escolhida.postosQueEscolheram ?? []), postoId]
    const valeDesde = await pedirDesdeQuando({
      valia: oQueSeguiam(escolhida, { postosQueEscolheram }, instrumentos),
      titulo: 'Definir a convenção do posto',
      tom: 'atencao',
      mensagem: `No posto "${postoNome}", quem é da categoria ${escolhida.categoria} passa a seguir ${escolhida.nome}.`,
      confirmar: 'Definir',
      cancelar: 'Agora não',
    })
    // A falsy answer to the date question is returned as it is, and nothing is written.
    return valeDesde && gravarEscolhaDoPosto(postoId, escolhida, instrumentos, valeDesde)
  }

  return (
    <BlocoDaJanela titulo="Escolha do posto">
      <div data-sem-aviso>
        <CampoDeEscolha
          label="Convenção que vale neste posto"
          hint="É decisão do jurídico, e vale para todos da categoria no posto."
          nenhuma={r.instrumento ? undefined : 'Escolha…'}
          valor={r.instrumento?.id}
          opcoes={r.candidatos}
          aoMudar={id => gravar(() => escolher(id), 'gravar a escolha do posto')}
        />
      </div>
    </BlocoDaJanela>
  )
}
