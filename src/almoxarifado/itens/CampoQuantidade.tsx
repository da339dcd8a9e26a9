import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { useCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { quantidadeDigitada } from '../saldos/quantidades'

interface Props extends PropsDoControle {
  valor: number | null
  /** Só recebe o que serve: o que não se lê, ou passa dos limites, fica marcado e não se grava. */
  aoMudar: (quantidade: number | null) => void
  rotulo?: string
  className?: string
  grande?: boolean
  min?: number
  max?: number
  aoTeclarEnter?: () => void
  dataChave?: string
  disabled?: boolean
  /** Para quem grava a cada tecla: o que não se lê apaga o número, e não deixa o da tecla anterior ("1.50" de "1.500"). */
  invalidoApaga?: boolean
}

const escrito = (valor: number | null): string => (valor === null ? '' : comVirgula(valor))

export function CampoQuantidade({
  valor,
  aoMudar,
  rotulo,
  className,
  grande,
  min = 0,
  max = Number.POSITIVE_INFINITY,
  aoTeclarEnter,
  dataChave,
  disabled,
  invalidoApaga,
  ...resto
}: Props) {
  const [digitado, setDigitado] = useState<string | null>(null)
  const texto = digitado ?? escrito(valor)
  const ler = (novo: string): number | null => {
    const lida = quantidadeDigitada(novo)
    return lida === null || lida < min || lida > max ? null : lida
  }
  const invalido = texto !== '' && ler(texto) === null
  const { atributos } = useCampoSemValor(invalido)

  return (
    <input
      {...resto}
      type="text"
      inputMode="decimal"
      enterKeyHint="next"
      autoComplete="off"
      aria-label={rotulo}
      data-chave={dataChave}
      disabled={disabled}
      {...atributos}
      aria-invalid={invalido || resto['aria-invalid']}
      value={texto}
      onFocus={({ target }) => {
        setDigitado(texto)
        target.select()
      }}
      // O que não serve continua escrito: sumir com ele faria crer que se gravou.
      onBlur={() => !invalido && setDigitado(null)}
      onChange={({ target }) => {
        const novo = target.value.replace(/[^\d.,]/g, '')
        setDigitado(novo)
        const lida = ler(novo)
        if (!novo || lida !== null || invalidoApaga) aoMudar(lida)
      }}
      onKeyDown={evento => {
        if (evento.key !== 'Enter' || !aoTeclarEnter) return
        evento.preventDefault()
        aoTeclarEnter()
      }}
      className={juntarClasses(
        'campo text-right tabular-nums',
        grande ? 'min-h-12 w-28 text-lg font-semibold' : 'w-24',
        className,
      )}
    />
  )
}
comoCampo(CampoQuantidade)
