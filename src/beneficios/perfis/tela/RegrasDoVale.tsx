/*
 * Edits the rules that decide when a day gives a meal voucher: time limits typed in hours or
 * minutes, and on or off marks. The profile stores times in minutes, so CampoDeTempo converts both
 * ways and keeps the typed text in its own state. A change goes through trocar, which merges it
 * into the existing rules before calling mudar. regrasDoPerfil interprets the stored rules and
 * supplies the summary and the warnings.
 */
import { type ReactNode, useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { regrasDoPerfil } from '../../politica/regras'
import type { RegrasDoPerfil } from '../../tipos'
import { valeComoNumero } from '../perfis'
import { Dobra, numeroDigitado, type PropsDoPerfil } from './campos'

/**
 * limite is in the field's own unit and emMinutos converts that unit to minutes, so hours go up to
 * 24, stored as 1440, and minutes up to 240.
 */
const UNIDADES = { h: { limite: 24, emMinutos: 60 }, min: { limite: 240, emMinutos: 1 } }

interface PropsDoTempo {
  rotulo: string
  unidade: keyof typeof UNIDADES
  /**
   * Stored value in minutes whatever the unit shown; null or undefined means the rule is not set.
   */
  minutos: number | null | undefined
  aoMudar: (minutos: number | null) => void
}

function CampoDeTempo({ rotulo, unidade, minutos, aoMudar }: PropsDoTempo) {
  const { limite, emMinutos } = UNIDADES[unidade]
  // Converts to the unit with two decimals: 440 minutes gives 7.33 hours, and typing 7.33 gives
  // 439.8, rounded back to 440. It is read on mount alone, so a later change of minutos does not
  // reach the text; the parent has to remount the field, as DetalheDoPerfil does by keying
  // RegrasDoVale with vigenteDe.
  const [texto, setTexto] = useState(
    valeComoNumero(minutos) ? comVirgula(Math.round((minutos * 100) / emMinutos) / 100) : '',
  )
  // Both limits are included. NaN fails both comparisons, so text that is not a number counts as
  // out of range.
  const cabe = (numero: number) => numero >= 0 && numero <= limite
  const fora = !cabe(numeroDigitado(texto))
  // Keeps the text exactly as typed, even when it is not valid, so that a half-written number is
  // not rewritten under the cursor; the profile receives null in the meantime.
  function digitar(novo: string) {
    setTexto(novo)
    const numero = numeroDigitado(novo)
    // Zero hora desliga a regra; zero minuto de tolerância é uma escolha.
    const liga = novo.trim() && cabe(numero) && (numero > 0 || unidade === 'min')
    // In hours, 7.5 gives 450 while 0 and 25 give null; in minutes, 0 stays 0. Blank text gives
    // null in either unit.
    aoMudar(liga ? Math.round(numero * emMinutos) : null)
  }
  return (
    <div className="w-24 text-sm text-slate-600">
      <div className="flex items-center gap-1.5">
        <CampoTexto
          aria-label={rotulo}
          inputMode="decimal"
          title={fora ? `De 0 a ${limite} ${unidade} — fora disso, a regra fica desligada` : rotulo}
          className="text-right tabular-nums"
          error={fora}
          value={texto}
          aoMudar={digitar}
        />
        <span className="w-7 shrink-0">{unidade}</span>
      </div>
      {fora && <p className="text-xs text-red-700">{`de 0 a ${limite} ${unidade}`}</p>}
    </div>
  )
}

const Regra = ({ titulo, frase, children }: { titulo: string; frase: string; children: ReactNode }) => (
  <div className="flex flex-wrap items-start gap-x-4 gap-y-1">
    <p className="min-w-0 flex-1 basis-56 text-sm font-medium text-slate-900">
      {titulo}
      <span className="block text-xs font-normal text-slate-600">{frase}</span>
    </p>
    <div className="flex min-w-28 gap-2">{children}</div>
  </div>
)

/**
 * as const keeps each campo as a literal type, which lets it index the rules and go through trocar
 * with type checking. Just one entry has a rotulo, hence the 'in' test where the accessible label
 * is chosen.
 */
const MARCAS = [
  {
    campo: 'refeitorioDispensa',
    titulo: 'Refeição servida no posto dispensa o vale',
    frase: 'No posto em que o tomador serve refeição, o dia não dá vale (o posto pode marcar que concede mesmo assim).',
  },
  {
    campo: 'reservaLiberadaSemVale',
    titulo: 'Reserva liberada não dá vale',
    frase: 'O dia em que a pessoa da reserva é liberada não dá o vale (o vale-transporte continua).',
  },
  {
    campo: 'vaMensalProporcional',
    titulo: 'VA mensal proporcional',
    rotulo: 'VA mensal proporcional aos dias de vínculo',
    frase:
      'Quem entra ou sai no meio do mês recebe o VA por mês proporcional aos dias de vínculo. Desligada, recebe o mês cheio.',
  },
] as const

export function RegrasDoVale({ perfil, mudar }: PropsDoPerfil) {
  // Rules that are not an object count as none, and null, whose typeof is also 'object', spreads
  // to an empty object. This lets the fields below read regras without further tests.
  const regras = typeof perfil.regras === 'object' ? { ...perfil.regras } : {}
  const { ligadas, avisos } = regrasDoPerfil(perfil)
  // Merges over the current rules because mudar receives regras as one value; sending just the
  // changed part would lose the other rules.
  const trocar = (parte: RegrasDoPerfil) => mudar({ regras: { ...regras, ...parte } })
  // Accepts just the rule names that end in Min, the ones held in minutes. It is called as a plain
  // function on purpose of identity: used as a component, it would be a new type at each render,
  // and the fields would remount and lose their text and focus while typing.
  const tempo = (
    campo: Extract<keyof RegrasDoPerfil, `${string}Min`>,
    unidade: PropsDoTempo['unidade'],
    rotulo: string,
  ) => (
    <CampoDeTempo
      rotulo={rotulo}
      unidade={unidade}
      minutos={regras[campo]}
      aoMudar={minutos => trocar({ [campo]: minutos })}
    />
  )
  return (
    <Dobra
      titulo="Regras do vale (como na convenção)"
      resumo={
        ligadas.length
          ? `${pluralizar(ligadas.length, 'ligada', 'ligadas')}: ${ligadas.join('; ')}`
          : 'nenhuma: o vale conta todo dia trabalhado'
      }
    >
      <NotaDoFormulario>
        Valem para o VR e o VA deste perfil, do mesmo jeito que numa convenção. Campo vazio ou marca desligada = a regra
        não age. Ligar ou mudar uma regra vale também para os meses ainda não fechados; para valer só daqui para frente,
        use antes “Valores novos a partir de…”, lá em cima.
      </NotaDoFormulario>
      <Regra
        titulo="Dia curto não dá vale"
        frase="O dia com até estas horas de trabalho não dá o vale (ex.: 4 = quem trabalhou 4h ou menos não recebe)."
      >
        {tempo('jornadaMinimaMin', 'h', 'Dia com até quantas horas não dá vale')}
      </Regra>
      <Regra
        titulo="Jornada longa dá um vale a mais"
        frase="Quem trabalha mais que estas horas no dia ganha um vale a mais, no VR e no VA por dia. A tolerância é o quanto pode passar sem contar (vazia = 10 min, a da hora extra)."
      >
        {tempo('valeExtraAcimaDeMin', 'h', 'Acima de quantas horas o dia dá um vale a mais')}
        {tempo('valeExtraToleranciaMin', 'min', 'Tolerância do vale extra, em minutos')}
      </Regra>
      {MARCAS.map(marca => (
        <Regra key={marca.campo} titulo={marca.titulo} frase={marca.frase}>
          <LinhaDeMarcar
            aria-label={'rotulo' in marca ? marca.rotulo : marca.titulo}
            checked={regras[marca.campo] === true}
            aoMudar={ligada => trocar({ [marca.campo]: ligada })}
          >
            {regras[marca.campo] === true ? 'ligada' : 'desligada'}
          </LinhaDeMarcar>
        </Regra>
      ))}
      {avisos.map(aviso => (
        <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>
      ))}
    </Dobra>
  )
}
