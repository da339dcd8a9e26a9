/*
 * Lets someone choose on which devices a person may punch, inside the person's form. The devices
 * come from the collection and the marks from the form's lotacao; relogiosParaEscolher splits them
 * into three groups, drawn by the same component. Each click sends a whole new list of ids through
 * mudarLotacao, and nothing is stored here. If the post differs from the one at opening, a warning
 * offers to unmark what the new post does not have.
 */
import { Check } from 'lucide-react'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { postosDoRelogio } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'
import { avisoDeRelogiosDoPostoAnterior, relogiosParaEscolher } from './avisoDosRelogios'

interface PropsDaEscolha {
  titulo: string
  aparelhos: readonly DispositivoPareado[]
  /**
   * The person's complete list, not just the marks of this group; ids from other groups are simply
   * not found here.
   */
  marcados: readonly string[]
  alternar: (id: string) => void
  descricao: (aparelho: DispositivoPareado) => string
  vazio: string
}

/**
 * Draws one group as toggle buttons, or the text of vazio when there are no devices. The buttons
 * hold no state: a mark changes when the parent returns a new list.
 */
const EscolhaDeAparelhos = ({ titulo, aparelhos, marcados, alternar, descricao, vazio }: PropsDaEscolha) => (
  <fieldset className="min-w-0">
    <legend className="mb-1.5 text-sm font-medium text-slate-700">{titulo}</legend>
    {aparelhos.length === 0 ? (
      <p className="text-sm text-slate-600">{vazio}</p>
    ) : (
      <div className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,15rem),1fr))] gap-2">
        {aparelhos.map(aparelho => {
          // Drives the pressed state, the colours and the check mark, which is made invisible
          // rather than removed so the name does not shift when toggled.
          const marcado = marcados.includes(aparelho.id)
          return (
            <button
              key={aparelho.id}
              type="button"
              aria-pressed={marcado}
              onClick={() => alternar(aparelho.id)}
              className={juntarClasses(
                'alvo flex items-start gap-2 rounded-md border px-3 py-2 text-left text-sm disabled:cursor-not-allowed disabled:opacity-60',
                marcado ? 'border-marca-600 bg-marca-50' : 'border-slate-300 bg-white enabled:hover:bg-slate-50',
              )}
            >
              <Check
                aria-hidden
                size={16}
                className={juntarClasses('mt-0.5 shrink-0 text-marca-700', !marcado && 'invisible')}
              />
              <span className="min-w-0">
                <span className="block truncate font-medium text-slate-900">
                  {aparelho.nome || 'Aparelho sem nome'}
                </span>
                <span className="block truncate text-xs text-slate-600">{descricao(aparelho)}</span>
              </span>
            </button>
          )
        })}
      </div>
    )}
  </fieldset>
)

/** Em que relógios a pessoa pode bater o ponto: os do posto dela e os das portas de eventos. */
export function RelogiosDaFicha({ ficha }: PropsDaAba) {
  // postoAoAbrir is compared further down with the current post to know whether it changed.
  const { lotacao, mudarLotacao, postos, postoAoAbrir, pode } = ficha
  const { data, carregando, erro, semAcesso } = useCollection('dispositivos')
  // Quem não recebe os aparelhos veria marcações sem nome e as apagaria sem saber.
  if (semAcesso || carregando || erro) return null

  // An empty list of marks does not block the person: it means any clock of their post. Removing
  // the last mark therefore widens the choice.
  const { postoId, dispositivosPermitidos: marcados, pontoLivre } = lotacao
  // The post may not be in the list, or none may be chosen; then the result is undefined and the
  // name becomes an ellipsis.
  const postoDe = (id: string) => postos.find(p => p.id === id)
  const nomeDoPosto = (id: string) => postoDe(id)?.nome || '…'
  const { doPosto, deOutros, deEventos } = relogiosParaEscolher(data, marcados, postoDe(postoId))
  // Replaces the entire list, so callers must include the marks they want to keep.
  const trocar = (ids: string[]) => mudarLotacao({ dispositivosPermitidos: ids })
  // Removes the id if present and otherwise adds it at the end, so a click does not create
  // duplicates. Marks of the other groups are kept.
  const alternar = (id: string) =>
    trocar(marcados.includes(id) ? marcados.filter(marcado => marcado !== id) : [...marcados, id])

  // Marks outside the current post's group, event kiosks included. Going from post A to B with one
  // clock of each marked leaves just the one from A here. The button in the warning unmarks
  // exactly these.
  const deFora = marcados.filter(id => !doPosto.some(aparelho => aparelho.id === id))
  // The warning needs a current post, a known post at opening, and the two to differ. Returning to
  // the original post, or clearing the field, makes it disappear without touching the marks.
  const anterior = postoDe(postoAoAbrir)
  const aviso =
    postoId && anterior && postoId !== anterior.id ? avisoDeRelogiosDoPostoAnterior(deFora, data, anterior) : ''

  // The disabled fieldset blocks all the controls inside it at once, so the buttons need no
  // permission test of their own. The current post and event groups stay visible when empty, with
  // a text saying so; the group of other posts appears only when it has something marked.
  return (
    <SecaoDaPagina>
      <fieldset disabled={!pode.lotacao}>
        <SecaoDoFormulario
          id="relogios"
          titulo="Onde pode bater ponto"
          descricao={
            marcados.length
              ? 'A pessoa bate o ponto só nos marcados.'
              : 'Nenhum marcado: a pessoa bate o ponto em qualquer relógio do posto dela.'
          }
        >
          {aviso && (
            <Aviso
              papel="status"
              acoes={
                <Botao variante="escritorio" onClick={() => trocar(marcados.filter(id => !deFora.includes(id)))}>
                  {deFora.length === 1 ? 'Desmarcar' : 'Desmarcar todos'}
                </Botao>
              }
            >
              {aviso}
            </Aviso>
          )}
          <EscolhaDeAparelhos
            titulo={postoId ? `Do posto ${nomeDoPosto(postoId)}` : 'Do posto'}
            aparelhos={doPosto}
            marcados={marcados}
            alternar={alternar}
            descricao={() => 'Relógio do posto'}
            vazio={
              postoId ? 'Este posto ainda não tem relógio pareado.' : 'Escolha um posto para ver os relógios dele.'
            }
          />
          {deOutros.length > 0 && (
            <EscolhaDeAparelhos
              titulo="De outros postos"
              aparelhos={deOutros}
              marcados={marcados}
              alternar={alternar}
              descricao={aparelho =>
                postosDoRelogio(aparelho).map(nomeDoPosto).join(', ') || 'Todos os postos do cliente'
              }
              vazio=""
            />
          )}
          <EscolhaDeAparelhos
            titulo="Quiosques de eventos"
            aparelhos={deEventos}
            marcados={marcados}
            alternar={alternar}
            descricao={() => 'Portas de eventos'}
            vazio="Nenhum quiosque de eventos pareado."
          />
          <LinhaDeMarcar
            checked={pontoLivre}
            aoMudar={livre => mudarLotacao({ pontoLivre: livre })}
            detalhe='Para quem circula entre postos: a cerca do posto não barra a batida, que fica marcada "Em Trânsito".'
          >
            Pode bater fora da cerca do posto
          </LinhaDeMarcar>
        </SecaoDoFormulario>
      </fieldset>
    </SecaoDaPagina>
  )
}
