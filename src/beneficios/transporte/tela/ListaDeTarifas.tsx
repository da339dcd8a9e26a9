/*
 * Lists the fares as editable rows under a one-line summary, each with a fold-out for where the
 * fare is valid and which card pays it. Rows send partial changes upwards, and the list adds the
 * fare's id before passing them to its parent, so the stored fares live outside. Local state
 * covers just two things: whether a row is unfolded, and the line numbers while they are being
 * typed. The card shown is worked out from the fare and today's date, and the same date stamps a
 * price as checked.
 */
import { iguais } from '@nuvem/comum/consulta'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { LugarDaTarifa, TarifaVt } from '../../tipos'
import { ESTADO_DO_RIO, MODOS_DE_TRANSPORTE, MUNICIPIO_DO_RIO, nomeDoSistema, sistemaDaTarifa } from '../cartoes'
import { lerNumerosDasLinhas, precisaConferir, resumoDasTarifas } from '../tarifas'
import { EscolhaDoCartao } from './EscolhaDoCartao'

interface PropsDaTarifa {
  tarifa: TarifaVt
  mudar: (parte: Partial<TarifaVt>) => void
}

/**
 * Line numbers are edited as free text and parsed only on leaving the field. Parsing at each
 * keystroke would rewrite the text under the cursor, for instance dropping a comma just typed
 * before the next number.
 */
function NumerosDasLinhas({ tarifa: { linhas = [] }, mudar }: PropsDaTarifa) {
  // Null means nothing is being typed and the stored lines are shown. A field the person has
  // emptied is a draft too, which is why the value is picked with ?? and not ||: the old lines
  // must not jump back in.
  const [digitado, setDigitado] = useState<string | null>(null)
  function aoSair() {
    // Leaving without typing reuses the stored lines, so the comparison below finds them equal and
    // no change is sent.
    const lidas = digitado === null ? linhas : lerNumerosDasLinhas(digitado)
    // Compares by content, since parsing gives a new array even for the same numbers. ['100',
    // '200'] against ['100', '200'] sends nothing; a different order does count as a change.
    if (lidas.join('|') !== linhas.join('|')) mudar({ linhas: lidas })
    // Dropping the draft makes the field show the stored lines again, in their tidy form joined by
    // commas.
    setDigitado(null)
  }
  return (
    <CampoTexto
      aria-label="Números das linhas desta tarifa"
      placeholder="opcional"
      value={digitado ?? linhas.join(', ')}
      aoMudar={setDigitado}
      onBlur={aoSair}
    />
  )
}

/**
 * This text is both the label and the value of the option, and the choice is found again by
 * comparing it, so two places with the same text could not be told apart. A municipio 'Niterói'
 * with uf 'RJ' begins "Niterói/RJ"; without a municipio it begins "RJ".
 */
const nomeDoLugar = ({ uf, municipio, escopo }: LugarDaTarifa): string =>
  `${municipio ? `${municipio}/${uf}` : uf} (${escopo})`

function DetalhesDaTarifa({ tarifa, mudar }: PropsDaTarifa) {
  const { abrangencia } = tarifa
  const conhecidos = [MUNICIPIO_DO_RIO, ESTADO_DO_RIO]
  // A stored place other than the two known ones is added as a third option; without it the select
  // would hold a value that none of its options has. Picking "Outro lugar" matches no place in
  // this list, so null is stored.
  const lugares =
    !abrangencia || conhecidos.some(lugar => iguais(lugar, abrangencia)) ? conhecidos : [...conhecidos, abrangencia]
  return (
    <div className="grid gap-x-3 gap-y-2 rounded-lg bg-slate-50 p-3 sm:grid-cols-2 lg:grid-cols-3 lg:items-end">
      <CampoForm label="Onde vale">
        <Selecao
          value={abrangencia ? nomeDoLugar(abrangencia) : ''}
          aoEscolher={abrangencia =>
            mudar({ abrangencia: lugares.find(lugar => nomeDoLugar(lugar) === abrangencia) ?? null })
          }
          vazio="Outro lugar"
          opcoes={lugares.map(nomeDoLugar)}
        />
      </CampoForm>
      <EscolhaDoCartao
        rotulo="Cartão"
        automatico="Pelo lugar (automático)"
        sistema={tarifa.sistema}
        aoMudar={sistema => mudar({ sistema })}
      />
      <LinhaDeMarcar
        checked={tarifa.atualizaPeloFeed === true}
        aoMudar={atualizaPeloFeed => mudar({ atualizaPeloFeed })}
      >
        Recebe o preço da prefeitura
      </LinhaDeMarcar>
    </div>
  )
}

/**
 * Shared by the heading and the rows, so that their columns line up from the md width upwards.
 * Below it the heading is hidden and the rows fall into two columns.
 */
const COLUNAS = 'grid-cols-2 gap-x-3 gap-y-2 md:grid-cols-[2fr_7rem_9rem_1.5fr]'
const ACAO = 'alvo rounded-md px-2 text-xs font-medium text-marca-700 enabled:hover:bg-marca-50 disabled:opacity-50'

function LinhaDaTarifa({ tarifa, mudar, remover }: PropsDaTarifa & { remover: () => void }) {
  // Read on the first render only: a fare with no name starts unfolded, and naming it later does
  // not fold it while the person is still working there.
  const [aberta, setAberta] = useState(!tarifa.nome)
  // One day serves the whole row: the card lookup, the test of whether the price needs checking,
  // and the conferidoEm written either when a new value is entered or when the button confirms the
  // present one.
  const dia = hoje()
  const { nome, modo, valorCentavos, conferidoEm } = tarifa
  const { sistema, porque } = sistemaDaTarifa(tarifa, dia)
  return (
    <li aria-label={nome || 'Tarifa nova'} className="flex flex-col gap-1 pt-3 pb-1">
      <div className={juntarClasses('grid', COLUNAS)}>
        <div className="max-md:col-span-2">
          <CampoTexto
            aria-label="Nome (aparece na ficha)"
            placeholder="Ex.: Ônibus municipal"
            value={nome}
            aoMudar={nome => mudar({ nome })}
          />
        </div>
        <Selecao aria-label="Tipo" value={modo} aoEscolher={modo => mudar({ modo })} opcoes={MODOS_DE_TRANSPORTE} />
        <CampoDinheiro
          aria-label="Valor da passagem"
          valueCents={valorCentavos}
          aoMudar={novo => mudar({ valorCentavos: novo, conferidoEm: dia })}
        />
        <div className="flex items-center gap-3 max-md:col-span-2">
          <span aria-hidden className="text-xs text-slate-600 md:hidden">
            Linhas
          </span>
          <NumerosDasLinhas tarifa={tarifa} mudar={mudar} />
        </div>
      </div>
      <div className="flex flex-wrap items-center gap-x-2 text-xs text-slate-600">
        {!valorCentavos && <Selo tom="grave">sem valor</Selo>}
        <span title={porque}>
          {nomeDoSistema(sistema)} · {conferidoEm ? `conferida em ${diaBr(conferidoEm)}` : 'nunca conferida'}
        </span>
        <span className="ml-auto flex flex-wrap items-center">
          {valorCentavos > 0 && precisaConferir(tarifa, dia) && (
            <button type="button" className={ACAO} onClick={() => mudar({ conferidoEm: dia })}>
              Conferi o preço
            </button>
          )}
          <button type="button" className={ACAO} aria-expanded={aberta} onClick={() => setAberta(!aberta)}>
            Lugar e cartão
          </button>
          <BotaoRemover onClick={remover} />
        </span>
      </div>
      {aberta && <DetalhesDaTarifa tarifa={tarifa} mudar={mudar} />}
    </li>
  )
}

interface Props {
  tarifas: readonly TarifaVt[]
  mudar: (id: string, parte: Partial<TarifaVt>) => void
  remover: (tarifa: TarifaVt) => void
}

export function ListaDeTarifas({ tarifas, mudar, remover }: Props) {
  // With no fares there is neither summary nor heading; the button that adds the first one belongs
  // to the parent.
  if (!tarifas.length) return null
  return (
    <div>
      <p className="text-sm text-slate-700">{resumoDasTarifas(tarifas, hoje())}</p>
      <div
        aria-hidden
        className={juntarClasses('mt-3 hidden pb-1.5 text-xs font-medium text-slate-600 md:grid', COLUNAS)}
      >
        <span>Nome (aparece na ficha)</span>
        <span>Tipo</span>
        <span className="text-right">Valor da passagem</span>
        <span>Números das linhas</span>
      </div>
      <ul className="divide-y divide-slate-200 border-slate-200 md:border-t">
        {tarifas.map(tarifa => (
          <LinhaDaTarifa
            key={tarifa.id}
            tarifa={tarifa}
            mudar={parte => mudar(tarifa.id, parte)}
            remover={() => remover(tarifa)}
          />
        ))}
      </ul>
    </div>
  )
}
