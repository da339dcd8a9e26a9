/*
 * Builds the picker of screens and app functions: a box for the computer system, one for each
 * entry of CAIXAS, and the choice of houses at the end. All boxes work on one flat list of keys,
 * modulos, so a key that appears in two of them switches in both. A change goes to the parent as a
 * complete new list through aoMudar. Keys in doGrupo show as on and locked without having to be in
 * modulos. Only the open box and the search text are state here.
 */
import { type LucideIcon, Monitor, Smartphone, Ticket, Tv } from 'lucide-react'
import { useMemo, useState } from 'react'
import { alternar } from '@/data/empresa/alternar'
import { pluralizar } from '@/data/texto/basico'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { abasDaTelevisao, abasDoAppDeCampo, abasDoAppDeEventos, type Capacidade } from '@/sessao/permissoes/abas'
import type { Grupo } from '@/sessao/tipos'
import { CaixaDoSeletor } from './CaixaDoSeletor'
import { CasasDaPessoa } from './CasasDaPessoa'
import type { CorDaCaixa } from './cores'
import { GradeDeCapacidades } from './GradeDeCapacidades'
import { sem } from './listas'
import { type Aplicativo, type ItemDoSeletor, secoesDoSeletor } from './secoes'

export interface TelasDoGrupo {
  chaves: ReadonlySet<string>
  /** "do grupo Portaria", "do papel RH (o grupo usa o padrão)". */
  origem: string
}

interface Props {
  modulos: readonly string[]
  aoMudar: (modulos: string[]) => void
  casas: readonly string[]
  aoMudarCasas: (casas: string[]) => void
  alertas?: boolean
  aoMudarAlertas: (alertas: boolean) => void
  /** O que já vem do grupo: ligado, e só se tira lá. */
  doGrupo?: TelasDoGrupo
  grupo?: Pick<Grupo, 'nome' | 'permissoes'> | null
}

/**
 * Apart from id and caps, the fields are spread straight into CaixaDoSeletor, so their names have
 * to match its props.
 */
interface CaixaDoAplicativo {
  id: Aplicativo
  titulo: string
  subtitulo: string
  cor: CorDaCaixa
  icone: LucideIcon
  caps: readonly Capacidade[]
}

const CAIXAS: readonly CaixaDoAplicativo[] = [
  {
    id: 'campo',
    titulo: 'App de Campo',
    subtitulo: 'No celular de quem está no posto ou na rua',
    cor: 'sky',
    icone: Smartphone,
    caps: abasDoAppDeCampo,
  },
  {
    id: 'eventos',
    titulo: 'App de Eventos',
    subtitulo: 'No celular de quem cuida da noite',
    cor: 'fuchsia',
    icone: Ticket,
    caps: abasDoAppDeEventos,
  },
  {
    id: 'tv',
    titulo: 'Televisão',
    subtitulo: 'O painel da parede',
    cor: 'amber',
    icone: Tv,
    caps: abasDaTelevisao,
  },
]

/**
 * Typed as a Record over Aplicativo, like ICONES, so a new application doesn't compile until it
 * has an entry in both.
 */
const TAMBEM_EM: Record<Aplicativo, string> = {
  campo: 'Também na caixa App de Campo (celular) — é a mesma permissão',
  eventos: 'Também na caixa App de Eventos — é a mesma permissão',
  tv: 'Também na caixa Televisão — é a mesma permissão',
}
const ICONES: Record<Aplicativo, LucideIcon> = { campo: Smartphone, eventos: Ticket, tv: Tv }

/**
 * The icon itself is hidden from screen readers; the span around it carries the text, as its label
 * and as the tooltip.
 */
function SeloDoAplicativo({ aplicativo }: { aplicativo: Aplicativo }) {
  const Icone = ICONES[aplicativo]
  return (
    <span
      role="img"
      title={TAMBEM_EM[aplicativo]}
      aria-label={TAMBEM_EM[aplicativo]}
      className="relative text-slate-400"
    >
      <Icone aria-hidden size={13} className="inline" />
    </span>
  )
}

/**
 * Stands in when no doGrupo is given: the empty set locks nothing, and the rest of the code needs
 * no test for a missing group.
 */
const NADA_DO_GRUPO: TelasDoGrupo = { chaves: new Set(), origem: 'do grupo' }
/**
 * Taken from all the sections and not from the searched ones, so the count and the clear button of
 * the computer box also cover screens that the search is hiding.
 */
const DA_RETAGUARDA = secoesDoSeletor.flatMap(s => s.items.map(i => i.key))
const chavesDe = (caps: readonly Capacidade[]) => caps.map(c => c.key)

/** As telas e as funções de aplicativo de uma pessoa ou de um grupo, numa caixa para cada lugar em que se usam. */
export function SeletorModulos(props: Props) {
  const { modulos, aoMudar, casas, aoMudarCasas, alertas, aoMudarAlertas, doGrupo = NADA_DO_GRUPO, grupo } = props
  // A single value for all the boxes, so opening one closes the one before; null means all are
  // closed.
  const [aberta, setAberta] = useState<Aplicativo | 'retaguarda' | null>(null)
  const marcados = useMemo(() => new Set(modulos), [modulos])
  const toggle = (key: string) => aoMudar(alternar(modulos, key))
  const travado = (key: string) => doGrupo.chaves.has(key)

  // Gives a box the props that depend on its keys and on which box is open. It is called anew on
  // each render, so the count follows modulos at once.
  const estado = (id: Aplicativo | 'retaguarda', chaves: readonly string[]) => {
    // A key both marked for the person and given by the group counts once: with a and b marked and
    // b and c from the group, n is 3.
    const n = chaves.filter(k => marcados.has(k) || travado(k)).length
    return {
      ligada: n > 0,
      resumo: n > 0 ? pluralizar(n, 'marcada', 'marcadas') : 'nada marcado',
      aberta: aberta === id,
      // A click on the box already open sets null and closes it; on another one it moves the
      // opening there.
      aoAbrir: () => setAberta(aberta === id ? null : id),
      // Takes out only this box's keys: modulos a, b, c with box keys b, c, d leaves a. A key
      // shared with another box goes off there too, and what the group gives stays on, since it
      // comes from doGrupo.
      aoLimpar: () => aoMudar(sem(modulos, chaves)),
    }
  }

  return (
    <div className="flex flex-col gap-2">
      <CaixaDoSeletor
        cor="indigo"
        icone={Monitor}
        titulo="Sistema no computador"
        subtitulo="As telas do menu"
        {...estado('retaguarda', DA_RETAGUARDA)}
      >
        <TelasDaRetaguarda marcados={marcados} toggle={toggle} doGrupo={doGrupo} />
      </CaixaDoSeletor>
      {CAIXAS.map(({ id, caps, ...caixa }) => (
        <CaixaDoSeletor key={id} {...caixa} {...estado(id, chavesDe(caps))}>
          <GradeDeCapacidades
            caps={caps}
            cor={caixa.cor}
            tem={key => marcados.has(key)}
            toggle={toggle}
            travado={travado}
            origem={doGrupo.origem}
          />
        </CaixaDoSeletor>
      ))}
      <CasasDaPessoa
        casas={casas}
        aoMudar={aoMudarCasas}
        alertas={alertas}
        aoMudarAlertas={aoMudarAlertas}
        grupo={grupo}
      />
    </div>
  )
}

interface PropsDasTelas {
  marcados: ReadonlySet<string>
  toggle: (key: string) => void
  doGrupo: TelasDoGrupo
}

/**
 * todaEquipe wins when an item has both flags. For a key locked by the group, the caller shows the
 * origin in place of this note.
 */
const notaDoItem = ({ todaEquipe, abreComPendencia }: ItemDoSeletor): string | undefined => {
  if (todaEquipe) return 'sempre no menu da equipe'
  return abreComPendencia ? 'abre também com algo pendente' : undefined
}

function TelasDaRetaguarda({ marcados, toggle, doGrupo }: PropsDasTelas) {
  // CaixaDoSeletor mounts this component only while its box is open, so the search starts empty at
  // each opening.
  const [busca, setBusca] = useState('')
  // The section title takes part in the match beside the label. Each section is copied before its
  // items are filtered, because secoesDoSeletor is shared by the whole module. Sections left with
  // no items are dropped, so no heading stands alone, and when none remain the empty message
  // appears.
  const secoes = secoesDoSeletor
    .map(s => ({ ...s, items: s.items.filter(i => textoCasa(busca, i.rotulo, s.title)) }))
    .filter(s => s.items.length > 0)
  return (
    <div className="flex flex-col gap-4">
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar tela…" />
      {secoes.map(({ id, title, items }) => (
        <fieldset key={id}>
          <legend className="text-xs font-semibold text-slate-600">{title ?? 'Início'}</legend>
          <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
            {items.map(item => {
              // Decides four things on the row: checked even if the person lacks the key,
              // disabled, and the tooltip and detail that name the origin.
              const preso = doGrupo.chaves.has(item.key)
              return (
                <LinhaDeMarcar
                  key={item.key}
                  checked={preso || marcados.has(item.key)}
                  disabled={preso}
                  title={preso ? `Vem ${doGrupo.origem} — para tirar, edite o grupo` : undefined}
                  detalhe={preso ? `vem ${doGrupo.origem}` : notaDoItem(item)}
                  aoMudar={() => toggle(item.key)}
                >
                  {item.rotulo} {item.tambemEm && <SeloDoAplicativo aplicativo={item.tambemEm} />}
                </LinhaDeMarcar>
              )
            })}
          </div>
        </fieldset>
      ))}
      {secoes.length === 0 && <MensagemVazia message="Nenhuma tela com esse nome." aoLimpar={() => setBusca('')} />}
    </div>
  )
}
