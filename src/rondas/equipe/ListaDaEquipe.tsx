/*
 * Lists the people on the map in name order, each with a coloured dot and the minutes without
 * signal. Choosing a row only reports the uid to the parent, which owns the selection. Removal is
 * the one write made here: it deletes the person's position record, and it is offered only to an
 * actor with the 'excluir' permission.
 */
import { MapPinOff, MessageSquare } from 'lucide-react'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { deleteItem } from '@/data/gravacao/itens'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { COR_DO_FRESCOR } from './mapa/marcadores'
import { frescorDa, minutosSemSinal } from './situacaoDaPosicao'

interface Props {
  posicoes: readonly PosicaoAoVivo[]
  /**
   * The dot's colour and the minutes are both worked out from this one instant, so they cannot
   * disagree within a row.
   */
  agora: number
  escolhida: string
  aoEscolher: (uid: string) => void
}

export function ListaDaEquipe({ posicoes, agora, escolhida, aoEscolher }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Without an actor this is false and atorPode is not called, so the remove button stays hidden.
  const podeRemover = !!ator && atorPode(ator, 'excluir')
  // This early return has to stay below the hooks, which React needs to run in the same order on
  // each render.
  if (!posicoes.length)
    return (
      <Vazio
        titulo="Ninguém no mapa ainda."
        dica="Cada pessoa aparece quando o aplicativo de campo dela manda a primeira posição."
      />
    )
  const remover = ({ uid, nome }: PosicaoAoVivo) =>
    gravar(async () => {
      // The uid serves as the record's id in the collection. If the deletion rejects, the sentence
      // below is not reached.
      await deleteItem('equipe_localizacoes', uid)
      return `${nome} saiu do mapa.`
    }, 'remover do mapa')
  // toSorted returns a copy, so the readonly array shared with the map keeps its order. The
  // message icon makes the same call as the row itself: it selects the person and sends nothing.
  // One `gravando` serves the whole list, so a removal in progress disables the remove button on
  // every row.
  return (
    <ListaLonga
      itens={posicoes.toSorted((a, b) => compararTexto(a.nome, b.nome))}
      idDe={({ uid }) => uid}
      alturaDoItem={48}
      className="divide-y divide-slate-100 border-b border-slate-100"
    >
      {posicao => (
        <div
          className={juntarClasses('flex items-center gap-1 pr-1', posicao.uid === escolhida && 'bg-marca-50')}
          aria-current={posicao.uid === escolhida || undefined}
        >
          <button
            type="button"
            className="alvo flex min-w-0 flex-1 items-center gap-2.5 px-3 py-2 text-left text-sm"
            onClick={() => aoEscolher(posicao.uid)}
          >
            <span
              aria-hidden
              className="size-2.5 shrink-0 rounded-full"
              style={{ background: COR_DO_FRESCOR[frescorDa(posicao, agora)] }}
            />
            <span className="min-w-0 flex-1 truncate font-medium text-slate-900">{posicao.nome}</span>
            <span className="shrink-0 text-slate-600 tabular-nums">há {minutosSemSinal(posicao, agora)} min</span>
          </button>
          <BotaoIcone title="Mandar aviso pro celular" onClick={() => aoEscolher(posicao.uid)}>
            <MessageSquare aria-hidden size={16} />
          </BotaoIcone>
          {podeRemover && (
            <BotaoIcone
              title="Remover do mapa (rastro antigo/teste)"
              disabled={gravando}
              onClick={() => void remover(posicao)}
            >
              <MapPinOff aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      )}
    </ListaLonga>
  )
}
