/*
 * Provides the number, hour and choice fields used by the blocks of parameters. The number and
 * hour fields keep the text being typed in local state and pass on a value only when it is
 * complete and within limits, so the draft holds the last accepted value meanwhile. The choice
 * field needs no such state, as its options are already valid.
 */
import { type ReactNode, useState } from 'react'
import { comVirgula, lerDecimalComCasas } from '@/data/texto/numeros'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioDosMinutos } from '@/escalas/jornada/horas'

interface PropsDoCampo<T> {
  rotulo: string
  valor: T
  aoMudar: (valor: T) => void
  dica?: ReactNode
}

interface PropsDoNumero extends PropsDoCampo<number> {
  de: number
  ate: number
  casas?: number
}

/** O que está fora dos limites fica só no campo, em vermelho, e segura o "Salvar". */
export function NumeroDoParametro({ rotulo, valor, aoMudar, dica, de, ate, casas = 0 }: PropsDoNumero) {
  // Null means that nobody is typing and the field shows valor. Otherwise it shows the raw text,
  // so that something like "12," is not rewritten between two keys.
  const [digitado, setDigitado] = useState<string | null>(null)
  // The parsed value comes scaled by the decimal places: with casas at 2, "20,5" is read as 2050
  // and divided by 100 to give 20.5. Unreadable text becomes NaN, which fails both comparisons, so
  // it ends as null just like a number out of range.
  const ler = (texto: string) => {
    const lido = lerDecimalComCasas(texto, casas)
    const numero = lido.ok ? lido.valor / 10 ** casas : Number.NaN
    return numero >= de && numero <= ate ? numero : null
  }
  const torto = digitado !== null && ler(digitado) === null
  const { atributos } = useCampoSemValor(torto)
  return (
    <CampoForm label={rotulo} hint={dica} error={torto && `Vai de ${comVirgula(de)} a ${comVirgula(ate)}.`}>
      <CampoTexto
        {...atributos}
        inputMode={casas ? 'decimal' : 'numeric'}
        className="text-right tabular-nums"
        value={digitado ?? comVirgula(valor)}
        aoMudar={texto => {
          // The text is stored whether or not it is accepted. With limits 100 and 300, typing 150
          // passes through "1" and "15", both refused, before 150 is sent. On leaving the field,
          // accepted text gives way to the formatted valor and refused text stays in view.
          setDigitado(texto)
          const numero = ler(texto)
          if (numero !== null) aoMudar(numero)
        }}
        onBlur={() => torto || setDigitado(null)}
      />
    </CampoForm>
  )
}

/** Em minutos depois da meia-noite. Fora dos limites, a hora também segura o "Salvar". */
export function HoraDoParametro({ rotulo, valor, aoMudar, de, ate }: PropsDoNumero) {
  // Holds an hour that is incomplete or out of range, and is null once one is accepted.
  const [pelaMetade, setPelaMetade] = useState<string | null>(null)
  // The message waits for a complete hour: with limits 18:00 and 23:59, "17:00" is refused at
  // once, while "1" is just unfinished. Leaving the field empty brings back the stored hour.
  const fora = pelaMetade !== null && ehHoraDigitada(pelaMetade)
  return (
    <CampoForm label={rotulo} error={fora && `Vai de ${horarioDosMinutos(de)} a ${horarioDosMinutos(ate)}.`}>
      <CampoHora
        recusada={fora}
        value={pelaMetade ?? horarioDosMinutos(valor)}
        aoMudar={hora => {
          const minutos = ehHoraDigitada(hora) ? minutosDoHorario(hora) : null
          const serve = minutos !== null && minutos >= de && minutos <= ate
          setPelaMetade(serve ? null : hora)
          if (serve) aoMudar(minutos)
        }}
        onBlur={() => pelaMetade === '' && setPelaMetade(null)}
      />
    </CampoForm>
  )
}

interface PropsDaEscolha<T extends string> extends PropsDoCampo<T> {
  opcoes: Opcoes<T>
  className?: string
}

export const EscolhaDoParametro = <T extends string>(props: PropsDaEscolha<T>) => (
  <CampoForm label={props.rotulo} hint={props.dica} className={props.className}>
    <Selecao quebrar value={props.valor} aoEscolher={props.aoMudar} opcoes={props.opcoes} />
  </CampoForm>
)
