import { type ComponentProps, useId, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { useCampoSemValor } from './camposSemValor'
import { descritoPor } from './controle'
import { ehHoraDigitada, mascararAoDigitar, mascararHora } from './dataDigitada'
import { manterCursor } from './manterCursor'

interface PropsDoCampo extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'ref'> {
  value?: string | null
  /** Recebe o texto como está, também pela metade. */
  aoMudar: (hora: string) => void
  /** A hora está inteira, mas não serve: segura o "Salvar", e quem a recusou diz por quê. */
  recusada?: boolean
}

/** Uma hora "HH:MM": o campo do navegador mostraria AM e PM num aparelho em inglês. */
export function CampoHora({ value, aoMudar, recusada, className, ...resto }: PropsDoCampo) {
  const texto = value ?? ''
  const idDoAviso = useId()
  // Uma hora antiga mal escrita não impede de corrigir outra coisa.
  const [digitado, setDigitado] = useState('')
  const pelaMetade = texto !== '' && texto === digitado && !ehHoraDigitada(texto)
  const { atributos, ...campo } = useCampoSemValor(pelaMetade || !!recusada)
  const cobrado = campo.cobrado && pelaMetade

  function escrever(novo: string) {
    setDigitado(novo)
    aoMudar(novo)
  }

  return (
    <>
      <input
        type="text"
        inputMode="numeric"
        autoComplete="off"
        placeholder="00:00"
        {...resto}
        {...atributos}
        aria-describedby={descritoPor(cobrado && idDoAviso, resto['aria-describedby'])}
        value={texto}
        onChange={({ target }) => {
          manterCursor(target)
          escrever(mascararAoDigitar(target, mascararHora))
        }}
        onBlur={evento => {
          const inteira = mascararHora(texto)
          if (pelaMetade && ehHoraDigitada(inteira)) escrever(inteira)
          resto.onBlur?.(evento)
        }}
        className={juntarClasses('campo tabular-nums', className)}
      />
      {cobrado && (
        <p id={idDoAviso} role="alert" className="mt-1 text-xs text-red-700">
          Escreva a hora como 07:00.
        </p>
      )}
    </>
  )
}
