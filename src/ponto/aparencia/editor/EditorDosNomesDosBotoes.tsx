/*
 * Edits the names on the punch buttons and previews them as the clock would draw them. Two
 * versions of the names run side by side: `nomes`, as typed, fills the text fields, and
 * `aparencia.botoes`, normalised by the parent, feeds the mode, the night hours and the previews.
 * Changes leave as partial objects, the parent merges them into the model, and they return through
 * both props. The previews use the real `TeclaDaBatida`, so a change to that button shows here
 * too.
 */
import { useState } from 'react'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { nomeDaBatida } from '../../frequencia/nomesDasBatidas'
import { type AparenciaDoRelogio, ehHoraDoDia } from '../aparencia'
import { MAIOR_NOME_DE_BOTAO, NOMES_PADRAO_DOS_BOTOES, type NomesDosBotoes } from '../nomesDosBotoes'
import { TeclaDaBatida } from '../TeclaDaBatida'
import { Opcoes } from './controles'

const DOIS_POR_LINHA = 'grid grid-cols-2 gap-3'

/** Só entrega uma hora inteira: apagado, ou deixado pela metade, o campo volta à anterior. */
function HoraDaNoite({ rotulo, valor, aoMudar }: { rotulo: string; valor: string; aoMudar: (hora: string) => void }) {
  // Null means nobody is typing and the field shows `valor`. Any string is a draft and hides it,
  // even an empty one, which is why the field uses `??` and not `||`: with `||`, clearing it would
  // bring the old hour straight back.
  const [digitado, setDigitado] = useState<string | null>(null)
  function digitar(texto: string) {
    setDigitado(texto)
    // A full hour goes to the model at once, without waiting for the field to lose focus. An
    // unfinished one stays in the draft, and the model keeps the last hour that was valid.
    if (ehHoraDoDia(texto)) aoMudar(texto)
  }
  return (
    <CampoForm label={rotulo}>
      <CampoHora value={digitado ?? valor} aoMudar={digitar} onBlur={() => setDigitado(null)} />
    </CampoForm>
  )
}

/**
 * Draws one button for each punch type, named for a single hour. They are only a picture:
 * `pointer-events-none` stops the mouse and `tabIndex={-1}` keeps the Tab key from stopping on
 * them.
 */
function PreviaDosBotoes({ titulo, hora, aparencia }: { titulo: string; hora: string; aparencia: AparenciaDoRelogio }) {
  // '18:30' gives 18 and 30. The hour is either a fixed '12:00' or a normalised `noiteDe`, so both
  // halves are there; the zeros only satisfy the type of an array read.
  const [horas = 0, minutos = 0] = hora.split(':').map(Number)
  // O nome só depende da hora: qualquer dia serve.
  const instante = +instanteNoFuso(2025, 6, 2, horas, minutos)
  return (
    <figure>
      <figcaption className="mb-1 text-xs text-slate-600">{titulo}</figcaption>
      <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
        {ORDEM_DAS_BATIDAS.map(tipo => (
          <TeclaDaBatida
            key={tipo}
            tipo={tipo}
            botao={aparencia.botao}
            tabIndex={-1}
            className="pointer-events-none p-2 text-xs"
          >
            {nomeDaBatida(tipo, instante, instante, aparencia.botoes)}
          </TeclaDaBatida>
        ))}
      </div>
    </figure>
  )
}

interface Props {
  /** Como estão sendo digitados. */
  nomes: NomesDosBotoes
  /** Como o relógio os mostraria. */
  aparencia: AparenciaDoRelogio
  /**
   * Takes just the fields that changed, so the other names stay as they are in the model.
   */
  aoMudar: (mudanca: Partial<NomesDosBotoes>) => void
}

export function EditorDosNomesDosBotoes({ nomes, aparencia, aoMudar }: Props) {
  // Taken from the normalised names, so that the explanation and the night preview don't show a
  // gap: with `saidaNoite` cleared in its field, the sentence below already quotes the name the
  // clock would use.
  const { noiteDe, noiteAte, saidaNoite, modoIntervalo } = aparencia.botoes
  // A function called for its JSX, not a component. A component declared in here would be a new
  // type at each render, and React would remount the field and lose the focus at each key. The
  // name may be blank while it is typed; on leaving the field, spaces alone are replaced by the
  // default.
  const campo = (nome: keyof NomesDosBotoes, rotulo: string) => (
    <CampoForm label={rotulo}>
      <CampoTexto
        value={nomes[nome]}
        maxLength={MAIOR_NOME_DE_BOTAO}
        placeholder={NOMES_PADRAO_DOS_BOTOES[nome]}
        aoMudar={texto => aoMudar({ [nome]: texto })}
        onBlur={() => nomes[nome].trim() || aoMudar({ [nome]: NOMES_PADRAO_DOS_BOTOES[nome] })}
      />
    </CampoForm>
  )
  // The mode only chooses which names are shown: the fixed ones and the day and night ones all
  // stay in the model, so switching back finds them. A fixed name needs one preview, since the
  // hour doesn't change it. In the automatic mode the second preview uses `noiteDe` itself, the
  // very minute at which the night name starts.
  return (
    <div className="flex w-full flex-col gap-3">
      <div className={DOIS_POR_LINHA}>
        {campo('entrada', 'Botão de entrada')}
        {campo('saida', 'Botão de saída')}
      </div>
      <h5 className="text-sm font-semibold text-slate-900">Botões do intervalo</h5>
      <Opcoes
        rotulo="Como o intervalo se chama"
        valor={modoIntervalo}
        nomes={{ automatico: 'Muda com a hora (almoço / jantar)', fixo: 'Nome fixo' }}
        aoMudar={modo => aoMudar({ modoIntervalo: modo })}
      />
      {modoIntervalo === 'fixo' ? (
        <>
          <div className={DOIS_POR_LINHA}>
            {campo('saidaFixa', 'Saída para o intervalo')}
            {campo('voltaFixa', 'Volta do intervalo')}
          </div>
          <PreviaDosBotoes titulo="Como fica a qualquer hora" hora="12:00" aparencia={aparencia} />
        </>
      ) : (
        <>
          <div className={DOIS_POR_LINHA}>
            {campo('saidaDia', 'Saída — de dia')}
            {campo('voltaDia', 'Volta — de dia')}
            {campo('saidaNoite', 'Saída — à noite')}
            {campo('voltaNoite', 'Volta — à noite')}
            <HoraDaNoite rotulo="A noite começa às" valor={noiteDe} aoMudar={hora => aoMudar({ noiteDe: hora })} />
            <HoraDaNoite rotulo="E termina às" valor={noiteAte} aoMudar={hora => aoMudar({ noiteAte: hora })} />
          </div>
          <p className="text-xs text-slate-600">
            {`Vale a hora em que a pessoa sai para o intervalo: quem sai às ${noiteDe} ou depois vê "${saidaNoite}", e a volta acompanha o mesmo nome, mesmo que passe da hora de terminar.`}
          </p>
          <PreviaDosBotoes titulo="Como fica de dia (ex.: 12:00)" hora="12:00" aparencia={aparencia} />
          <PreviaDosBotoes titulo={`Como fica à noite (ex.: ${noiteDe})`} hora={noiteDe} aparencia={aparencia} />
        </>
      )}
      <NotaDoFormulario>
        Só o nome muda. A batida continua sendo entrada, intervalo ou saída para o cálculo das horas, o espelho e o
        arquivo da fiscalização. Estes nomes valem também no ponto pelo celular e nas listas quando este for o modelo
        padrão.
      </NotaDoFormulario>
    </div>
  )
}
