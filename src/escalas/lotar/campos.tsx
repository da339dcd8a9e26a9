/*
 * Supplies the form fields for choosing the posto, the jornada, the hours and the days off of a
 * lotação, plus a few general pieces such as choice cards and an optional section. They hold no
 * values: each gets the current one and reports a change through its callback, leaving the caller
 * to store it. CamposDaJornada puts several of them together, and what it reports is the changed
 * part of the jornada, not the whole.
 */
import { type ReactNode, useId } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { DIAS_DA_SEMANA } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { AlmocoTipico } from '@/ponto/frequencia/almoco'
import { Atalho } from '../jornada/Atalho'
import { CampoDoIntervalo } from '../jornada/CampoDoIntervalo'
import { CATALOGO_DE_ESCALAS, type GrupoDeEscalas } from '../jornada/catalogoDeEscalas'
import { folgasDeclaradas } from '../jornada/escala'
import { avisoDoDiaInteiro, type TurnoDe12Horas, textoDoTurno, turnosDe12Horas } from '../jornada/turnosDe12Horas'
import type { Jornada } from '../tipos'
import type { Cadastros } from './cadastros'

interface PropsDoValor<V> {
  valor: V
  erro?: ReactNode
  aoMudar: (valor: V) => void
}

/**
 * A posto missing from the register gets an option of its own, so the field keeps showing the
 * stored value instead of falling on another posto. With no value that option is the invitation to
 * choose. The client's name follows the posto's when there is one, which tells apart postos with
 * the same name.
 */
export function CampoDoPosto({
  valor,
  erro,
  aoMudar,
  cadastros,
  rotulo = 'Posto',
}: PropsDoValor<string> & { cadastros: Cadastros; rotulo?: string }) {
  return (
    <CampoForm label={rotulo} error={erro}>
      <SelecaoComBusca buscar value={valor} aoEscolher={aoMudar} semOpcoes={SEM_CADASTRO.posto}>
        {!cadastros.postoDe(valor) && (
          <option value={valor}>{valor ? seNaoVeio('postos', 'Posto removido') : 'Escolha o posto…'}</option>
        )}
        {postosAtivos(cadastros.postos, valor).map(({ id, nome }) => (
          <option key={id} value={id}>
            {[nome, cadastros.contextoDe(id).clienteNome].filter(Boolean).join(' · ')}
          </option>
        ))}
      </SelecaoComBusca>
    </CampoForm>
  )
}

/**
 * The order written here is the order of the groups in the menu. The Record type demands a title
 * for each group of the catalogue, so a new one cannot be forgotten.
 */
const GRUPOS: Readonly<Record<GrupoDeEscalas, string>> = {
  semana: 'Folga nos mesmos dias da semana',
  plantao: 'Plantão',
  ciclo: 'A folga anda na semana',
}

/**
 * A type outside the catalogue is offered as an extra option, so opening an old lotação does not
 * change its jornada. The options inside the groups have no value attribute, so their text is the
 * value: the type's name is also what gets stored.
 */
export const CampoDoTipo = ({ valor, erro, aoMudar }: PropsDoValor<string>) => (
  <CampoForm label="Jornada" error={erro}>
    <Selecao ordenar={false} value={valor} aoEscolher={aoMudar}>
      {!CATALOGO_DE_ESCALAS.some(({ tipo }) => tipo === valor) && (
        <option value={valor}>{valor || 'Sem jornada'}</option>
      )}
      {Object.entries(GRUPOS).map(([chave, nome]) => (
        <optgroup key={chave} label={nome}>
          {CATALOGO_DE_ESCALAS.filter(({ grupo }) => grupo === chave).map(({ tipo }) => (
            <option key={tipo}>{tipo}</option>
          ))}
        </optgroup>
      ))}
    </Selecao>
  </CampoForm>
)

/**
 * Here valor may be missing, because a jornada can still be without its hours.
 */
export const CampoDeHora = ({
  rotulo,
  valor,
  erro,
  aoMudar,
}: Omit<PropsDoValor<string>, 'valor'> & { rotulo: string; valor?: string }) => (
  <CampoForm label={rotulo} error={erro}>
    <CampoHora value={valor} aoMudar={aoMudar} />
  </CampoForm>
)

interface PropsDosTurnos {
  jornada: Pick<Jornada, 'tipoJornada' | 'horaEntrada' | 'horaSaida'>
  /** Os do posto, quando ele funciona o dia inteiro. */
  doPosto?: readonly TurnoDe12Horas[] | null
  /** O campo da hora já o diz. */
  semAviso?: boolean
  /**
   * Gets both hours in one call, so the jornada does not pass through a state with the new entry
   * and the old exit.
   */
  aoMudar: (turno: TurnoDe12Horas) => void
}

/** Para escolher um dos dois turnos de um dia inteiro, em vez das 24 horas. */
export function EscolhaDoTurno({ jornada, doPosto, semAviso, aoMudar }: PropsDosTurnos) {
  // The turnos of the jornada itself come before those of the posto, and with neither nothing is
  // drawn. semAviso silences just the warning: the neutral sentence about the posto still appears
  // when there is no warning to give. A turno is marked when both its hours match, so one changed
  // hour unmarks it.
  const aviso = avisoDoDiaInteiro(jornada)
  const turnos = turnosDe12Horas(jornada) ?? doPosto
  return (
    turnos && (
      <div className="flex flex-wrap items-center gap-2 text-xs leading-4 text-slate-600">
        {!(aviso && semAviso) && (
          <span className={aviso ? 'text-amber-800' : undefined}>{aviso ?? 'O posto funciona o dia inteiro:'}</span>
        )}
        {turnos.map(turno => (
          <Atalho
            key={turno.horaEntrada}
            marcado={turno.horaEntrada === jornada.horaEntrada && turno.horaSaida === jornada.horaSaida}
            onClick={() => aoMudar(turno)}
          >
            {textoDoTurno(turno)}
          </Atalho>
        ))}
      </div>
    )
  )
}

interface PropsDaJornada {
  jornada: Jornada
  turnosDoPosto?: PropsDosTurnos['doPosto']
  erroNoHorario?: ReactNode
  praticado?: AlmocoTipico
  /**
   * Brings just the fields that changed, such as { horaEntrada: '07:00' }. The caller must merge
   * them into the jornada, since replacing it would lose the others.
   */
  aoMudar: (mudanca: Jornada) => void
  /**
   * Kept apart from aoMudar, so a change of type can be handled differently from a change of
   * hours.
   */
  aoMudarOTipo: (tipo: string) => void
}

/**
 * The error about the hours is shown under the entry and also silences the warning of
 * EscolhaDoTurno, so the same problem is not told twice. The buttons for the turnos remain, as
 * they are a way to solve it.
 */
export const CamposDaJornada = ({
  jornada,
  turnosDoPosto,
  erroNoHorario,
  praticado,
  aoMudar,
  aoMudarOTipo,
}: PropsDaJornada) => (
  <>
    <GradeDoFormulario minimo="8rem">
      <CampoDoTipo valor={jornada.tipoJornada ?? ''} aoMudar={aoMudarOTipo} />
      <CampoDeHora
        rotulo="Entrada"
        valor={jornada.horaEntrada}
        erro={erroNoHorario}
        aoMudar={horaEntrada => aoMudar({ horaEntrada })}
      />
      <CampoDeHora rotulo="Saída" valor={jornada.horaSaida} aoMudar={horaSaida => aoMudar({ horaSaida })} />
    </GradeDoFormulario>
    <EscolhaDoTurno jornada={jornada} doPosto={turnosDoPosto} semAviso={!!erroNoHorario} aoMudar={aoMudar} />
    <CampoDoIntervalo
      valor={jornada.intervaloMin}
      escala={jornada}
      praticado={praticado}
      aoMudar={intervaloMin => aoMudar({ intervaloMin })}
    />
  </>
)

export function CampoDasFolgas({ valor, erro, aoMudar }: PropsDoValor<number[]>) {
  // Adding a day passes the new list through folgasDeclaradas, while removing just filters, which
  // cannot upset a list already in order. The number is the position in DIAS_DA_SEMANA: with [0,
  // 6], clicking position 0 leaves [6]. The list received is not altered in either case.
  const alternar = (dia: number) =>
    aoMudar(valor.includes(dia) ? valor.filter(d => d !== dia) : folgasDeclaradas([...valor, dia]))
  return (
    <GrupoForm label="Dias de folga" error={erro} className="col-span-full">
      <div className="flex flex-wrap gap-1.5">
        {DIAS_DA_SEMANA.map((nome, dia) => (
          <Atalho key={nome} marcado={valor.includes(dia)} onClick={() => alternar(dia)}>
            {nome}
          </Atalho>
        ))}
      </div>
    </GrupoForm>
  )
}

/**
 * `explicacao` is required, as each card shows it under the title.
 */
interface PropsDosCartoes<V> extends PropsDoValor<V> {
  rotulo: string
  opcoes: readonly { valor: V; titulo: string; explicacao: string }[]
}

/**
 * V is inferred from the options, so aoMudar receives one of their values and not any string.
 */
export function CartoesDeEscolha<V extends string>({ rotulo, opcoes, valor, aoMudar }: PropsDosCartoes<V>) {
  // Radios of the same name exclude each other, so each group needs its own; with a fixed name,
  // two groups in one form would clear each other's choice.
  const nome = useId()
  return (
    <div role="radiogroup" aria-label={rotulo} data-sem-aviso className="grid gap-2 sm:auto-cols-fr sm:grid-flow-col">
      {opcoes.map(opcao => (
        <label
          key={opcao.valor}
          className="flex cursor-pointer items-start gap-2 rounded-md border border-slate-300 px-3 py-2 text-sm has-checked:border-marca-600 has-checked:bg-marca-50"
        >
          <input
            type="radio"
            name={nome}
            checked={opcao.valor === valor}
            onChange={() => aoMudar(opcao.valor)}
            className="mt-0.5 size-4 shrink-0 accent-marca-600"
          />
          <span className="min-w-0">
            <span className="block font-medium text-slate-900">{opcao.titulo}</span>
            <span className="block text-xs leading-4 text-slate-600">{opcao.explicacao}</span>
          </span>
        </label>
      ))}
    </div>
  )
}

interface PropsDaParte {
  titulo: string
  detalhe?: string
  ligada: boolean
  aoLigar: (ligada: boolean) => void
  children?: ReactNode
}

/**
 * Turning it off removes the children from the page, so whatever they keep in their own state is
 * lost, while values held by the caller survive. With no children, just the checkbox is drawn.
 */
export const ParteOpcional = ({ titulo, detalhe, ligada, aoLigar, children }: PropsDaParte) => (
  <div>
    <LinhaDeMarcar checked={ligada} aoMudar={aoLigar} detalhe={detalhe}>
      {titulo}
    </LinhaDeMarcar>
    {ligada && children && <div className="mb-2 flex flex-col gap-3 sm:pl-6.5">{children}</div>}
  </div>
)

/** Junto do botão, onde quem o apertou está olhando. */
export const ErroNoRodape = ({ erro }: { erro: string }) =>
  erro && (
    <p role="alert" className="max-h-24 basis-full overflow-y-auto text-sm font-medium text-red-800">
      {erro}
    </p>
  )
