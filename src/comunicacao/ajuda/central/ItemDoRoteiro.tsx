/*
 * Draws one step of the implementation roadmap: a round button that marks it, a title that opens
 * it, a line on who does it and the details underneath. It keeps no state: whether the step is
 * open, done or being saved comes in through props, and clicks go back out through callbacks. The
 * details stay in the page even when closed, so that paper shows them in full, without the round
 * button, the chevron and the shortcuts.
 */
import { Check, ChevronDown, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { enderecoDaAula } from '../aulas/enderecos'
import type { ProgressoDasAulas } from '../aulas/progressoDasAulas'
import { TextoComRotulos } from '../naTela/TextoComRotulos'
import type { Aula, EtapaDoRoteiro, EtapaFeita } from '../tipos'

interface PropsDaEtapa {
  etapa: EtapaDoRoteiro
  numero: number
  /**
   * Undefined means not done; otherwise it says who marked the step and when.
   */
  feita: EtapaFeita | undefined
  aberta: boolean
  alternar: () => void
  gravando: boolean
  marcar: (feita: boolean) => void
  abrirArtigo: (id: string) => void
  aula: Aula | undefined
  progresso: ProgressoDasAulas
  empresa: string
}

/**
 * Joins the parts with ' · ' and drops the missing ones. A step not yet done and without quando
 * gives just 'Quem faz: Administrador'; once done it also gets 'feita por' and the name, with the
 * day only if diaBr returns one.
 */
function quemFaz({ quem, quando }: EtapaDoRoteiro, feita: EtapaFeita | undefined): string {
  const dia = feita && diaBr(feita.em)
  return [`Quem faz: ${quem}`, quando, feita && `feita por ${feita.porNome}${dia ? ` em ${dia}` : ''}`]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Each text is also its React key, so a sentence may not repeat within one list.
 */
const Lista = ({ titulo, itens }: { titulo: string; itens: readonly string[] }) => (
  <div>
    <p className="font-medium text-slate-900">{titulo}</p>
    <ul className="ml-5 list-disc">
      {itens.map(item => (
        <li key={item}>
          <TextoComRotulos texto={item} />
        </li>
      ))}
    </ul>
  </div>
)

/**
 * An optional block shows when its field is set, and an empty array counts as set: leave the field
 * out when there is nothing to list.
 */
const Detalhes = ({ etapa, children }: { etapa: EtapaDoRoteiro; children: ReactNode }) => (
  <>
    <p>{etapa.porque}</p>
    {etapa.pedir && <Lista titulo="Antes, peça ao cliente:" itens={etapa.pedir} />}
    <div>
      <p className="font-medium text-slate-900">Passo a passo</p>
      <ol className="ml-5 list-decimal">
        {etapa.passos.map(passo => (
          <li key={passo}>
            <TextoComRotulos texto={passo} />
          </li>
        ))}
      </ol>
    </div>
    {etapa.conferir && <Lista titulo="Como conferir" itens={etapa.conferir} />}
    {etapa.seFaltar && (
      <p>
        <strong className="font-medium text-slate-900">Se pular: </strong>
        {etapa.seFaltar}
      </p>
    )}
    {children}
  </>
)

/**
 * marcar receives the state wanted, not the current one: a click on a done step sends false. The
 * button is disabled while gravando, so a second click cannot start another save of this step
 * before the first one ends.
 */
export function ItemDoRoteiro(props: PropsDaEtapa) {
  const { etapa, numero, feita, aberta, alternar, gravando, marcar, abrirArtigo, aula, progresso, empresa } = props
  // Both are optional, and so is aula: the row of shortcuts appears if at least one of the three
  // exists. tela is just the end of the route, so 'postos' would open /app/postos.
  const { tela, artigo } = etapa
  return (
    <li className="cartao flex gap-3 p-3.5 print:break-inside-avoid">
      <button
        type="button"
        aria-pressed={!!feita}
        aria-label={feita ? `Desmarcar a etapa ${numero}` : `Marcar a etapa ${numero} como feita`}
        disabled={gravando}
        onClick={() => marcar(!feita)}
        className={juntarClasses(
          'mt-0.5 flex size-6 shrink-0 items-center justify-center rounded-full border print:hidden',
          feita ? 'border-emerald-600 bg-emerald-600 text-white' : 'border-slate-400 text-transparent',
        )}
      >
        {gravando ? (
          <LoaderCircle aria-hidden size={14} className="animate-spin text-slate-600" />
        ) : (
          <Check aria-hidden size={14} />
        )}
      </button>
      <div className="min-w-0 flex-1">
        <button type="button" aria-expanded={aberta} onClick={alternar} className="flex w-full gap-2 text-left">
          <span className={juntarClasses('flex-1 font-medium', feita ? 'text-slate-500' : 'text-slate-900')}>
            {numero}. {etapa.titulo}
          </span>
          <ChevronDown
            aria-hidden
            size={16}
            className={juntarClasses('mt-0.5 shrink-0 text-slate-500 print:hidden', aberta && 'rotate-180')}
          />
        </button>
        <p className="text-xs text-slate-600">{quemFaz(etapa, feita)}</p>
        <div className={juntarClasses('mt-3 flex flex-col gap-3 text-slate-700', !aberta && 'hidden print:flex')}>
          <Detalhes etapa={etapa}>
            {(tela || artigo || aula) && (
              <div className="flex flex-wrap items-center gap-2 print:hidden">
                {tela && <LinkDeRota to={`/app/${tela}`}>Abrir a tela</LinkDeRota>}
                {artigo && (
                  <Botao variante="escritorio" onClick={() => abrirArtigo(artigo)}>
                    Ler o artigo
                  </Botao>
                )}
                {aula && (
                  <BotaoDeLink variante="escritorio" href={enderecoDaAula(aula, progresso, empresa)}>
                    Ver a aula
                  </BotaoDeLink>
                )}
              </div>
            )}
          </Detalhes>
        </div>
      </div>
    </li>
  )
}
