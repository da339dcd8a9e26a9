/*
 * Lists the system's notices grouped by area, with search, an area filter and an on/off switch for
 * each optional notice. Filters narrow the static catalogue, and areas left without a match
 * disappear. The tab keeps which notice is expanded, while a row handles its own switching through
 * ligarAviso. The sender label is resolved once per area and passed down to the row and its
 * adjustment panel.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { type AvisoDoSistema, areasDeComunicacao } from '@/data/salas/aviso'
import { juntarClasses, normalizarTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { catalogoDeAvisos } from '../catalogoDeAvisos'
import { avisoLigado } from '../configDaComunicacao'
import { AjusteDoAviso } from './AjusteDoAviso'
import { ligarAviso } from './ajustesDaCentral'
import { rotuloDaPrincipal, rotuloDoRemetente } from './nomesDosRemetentes'
import type { CentralDeComunicacao } from './useConfigDaComunicacao'

/**
 * Its blank value is what the area filter below reads as no restriction.
 */
const TODAS = { valor: '', rotulo: 'Todas' }
const AREAS = [TODAS, ...areasDeComunicacao.map(({ id, nome }) => ({ id: id as string, nome }))]

/**
 * Expects busca to be normalized already; only the notice's side is normalized here. Name,
 * description and recipient are joined into one text, so a search can hit any of the three. With
 * nothing typed, all notices match.
 */
const combina = ({ nome, descricao, destinatario }: AvisoDoSistema, busca: string): boolean =>
  normalizarTexto([nome, descricao, destinatario].join(' ')).includes(busca)

/**
 * Whether the row is open belongs to the parent, which is how opening one closes another.
 */
interface PropsDaLinha {
  aviso: AvisoDoSistema
  central: CentralDeComunicacao
  daArea: string
  aberto: boolean
  aoAbrir: () => void
}

/**
 * The switch and the expandable panel are separate controls: the button holds just the text and
 * the arrow, so flipping the switch does not open the panel. An obligatory notice gets a badge in
 * place of the switch and so cannot be turned off here, though its panel still opens.
 */
function LinhaDoAviso({ aviso, central, daArea, aberto, aoAbrir }: PropsDaLinha) {
  const { gravar, gravando } = useGravacao()
  const { cfg, docs } = central
  // Derived from the configuration on each render, with no local copy. The switch therefore moves
  // when the stored settings do, not at the moment of the click.
  const ligado = avisoLigado(aviso, cfg, docs)
  const mudar = (novo: boolean) =>
    gravar(async () => {
      // A falsy result means the change did not go ahead, so null is returned and neither success
      // message is claimed.
      if (!(await ligarAviso(aviso, novo, cfg, docs))) return null
      return novo ? 'Aviso ligado.' : 'Aviso desligado.'
    }, 'gravar')

  return (
    <li className="py-2">
      <div className="flex items-center gap-x-4">
        <button
          type="button"
          aria-expanded={aberto}
          onClick={aoAbrir}
          className="alvo flex min-w-0 flex-1 items-start gap-2 rounded-md px-1 py-1.5 text-left hover:bg-slate-50"
        >
          <ChevronDown
            aria-hidden
            size={16}
            className={juntarClasses('mt-0.5 shrink-0 text-slate-500', !aberto && '-rotate-90')}
          />
          <span className="min-w-0">
            <span className="block text-sm font-medium text-slate-900">{aviso.nome}</span>
            <span className="block text-xs text-slate-600">{`${aviso.descricao} Para: ${aviso.destinatario}.`}</span>
          </span>
        </button>
        {aviso.obrigatorio ? (
          <Selo title="Sai mesmo com o envio de e-mail desligado">Obrigatório</Selo>
        ) : (
          <LinhaDeMarcar
            checked={ligado}
            disabled={gravando}
            aoMudar={mudar}
            aria-label={`${ligado ? 'Desligar' : 'Ligar'} ${aviso.nome}`}
          >
            Ligado
          </LinhaDeMarcar>
        )}
      </div>
      {aberto && (
        <div className="mt-2 rounded-md border border-slate-200 bg-slate-50 p-3 sm:ml-7">
          <AjusteDoAviso aviso={aviso} central={central} daArea={daArea} />
        </div>
      )}
    </li>
  )
}

interface Props {
  central: CentralDeComunicacao
  aoTrocarQuemEnvia: () => void
}

/**
 * Cards are recomputed on each render from the catalogue and the two filters; the stored
 * configuration affects the labels and switches, not which notices are listed.
 */
export function AbaDosAvisos({ central, aoTrocarQuemEnvia }: Props) {
  const [filtros, setFiltros] = useFiltrosDaTela({ area: '', busca: '' })
  // Id of the single expanded notice, blank when all are closed. Clicking the open one sets it
  // back to blank; clicking another replaces it.
  const [aberto, abrir] = useState('')
  const { cfg, email, remetentes } = central
  // Normalized once here, as combina requires. Trimming keeps a stray space at either end from
  // hiding matches.
  const busca = normalizarTexto(filtros.busca).trim()
  // Runs in three steps: keep the chosen area or all of them, attach the matching notices, then
  // drop areas whose list is empty. If two areas are in play and the search hits notices in just
  // one, a single card remains; if it hits none, the empty state is shown, and its clear action
  // resets the search but not the area.
  const cartoes = areasDeComunicacao
    .filter(({ id }) => !filtros.area || id === filtros.area)
    .map(area => ({ area, avisos: catalogoDeAvisos.filter(a => a.area === area.id && combina(a, busca)) }))
    .filter(({ avisos }) => avisos.length)

  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <Segmentos rotulo="Área" opcoes={AREAS} valor={filtros.area} aoMudar={area => setFiltros({ area })} />
        <CaixaDeBusca
          placeholder="Procurar aviso"
          valor={filtros.busca}
          aoMudar={texto => setFiltros({ busca: texto })}
        />
      </div>
      {cartoes.map(({ area, avisos }) => {
        // An area with no sender assigned, or assigned to an id that is no longer in the list,
        // finds nothing here and is labelled with the main account.
        const remetente = remetentes.find(({ id }) => id === cfg.areas[area.id])
        const daArea = remetente ? rotuloDoRemetente(remetente) : rotuloDaPrincipal(email)
        return (
          <SecaoDaPagina key={area.id}>
            <CartaoTitulo
              acoes={
                <Botao variante="fantasma" title="Trocar quem envia esta área" onClick={aoTrocarQuemEnvia}>
                  <span className="truncate">{`Sai por: ${daArea}`}</span>
                </Botao>
              }
            >
              {area.nome}
            </CartaoTitulo>
            <ul className="divide-y divide-slate-200">
              {avisos.map(aviso => (
                <LinhaDoAviso
                  key={aviso.id}
                  aviso={aviso}
                  central={central}
                  daArea={daArea}
                  aberto={aberto === aviso.id}
                  aoAbrir={() => abrir(aberto === aviso.id ? '' : aviso.id)}
                />
              ))}
            </ul>
          </SecaoDaPagina>
        )
      })}
      {!cartoes.length && <Vazio titulo="Nenhum aviso com esse nome." aoLimpar={() => setFiltros({ busca: '' })} />}
    </>
  )
}
