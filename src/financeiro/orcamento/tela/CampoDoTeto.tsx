/*
 * Edits one monthly amount in cents and offers to save it for the month shown or for the whole
 * year. What is typed stays here as a draft until gravarMeses resolves, and only then does the
 * field go back to showing guardado.
 */
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useSegurarODia } from '@/data/calendario/useHoje'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { mesCurto } from '../../plano/tela/mesCurto'
import { type ValoresDoAno, valorEmTodosOsMeses } from '../orcamento'

interface Props {
  rotulo: string
  mes: Mes
  guardado: number
  disabled: boolean
  gravarMeses: (meses: ValoresDoAno) => Promise<void>
}

export function CampoDoTeto({ rotulo, mes, guardado, disabled, gravarMeses }: Props) {
  const { gravar, gravando } = useGravacao()
  const [digitado, setDigitado] = useState<number | null>(null)
  // Null means nothing was typed. A typed 0 is kept, because ?? falls back only on null or
  // undefined.
  const valor = digitado ?? guardado
  // Gets 'escrita' only while the draft differs from what is stored, and false otherwise.
  useSegurarODia(valor !== guardado && 'escrita')

  // The single-month button sends one key, the month digits: '2025-03' gives '03'.
  const salvar = (meses: ValoresDoAno) =>
    gravar(async () => {
      await gravarMeses(meses)
      // Runs after the write, so a rejected one leaves the typed amount in place for another try.
      setDigitado(null)
      return ''
    }, 'salvar o orçamento')

  return (
    <div className="flex w-full flex-col gap-1.5 sm:w-48">
      <CampoDinheiro aria-label={rotulo} valueCents={valor} aoMudar={setDigitado} disabled={disabled || gravando} />
      {gravando ? (
        <Botao disabled>Salvando…</Botao>
      ) : (
        valor !== guardado && (
          <>
            <Botao onClick={() => salvar({ [mes.slice(5)]: valor })}>Salvar em {mesCurto(mes)}</Botao>
            <Botao variante="secundario" onClick={() => salvar(valorEmTodosOsMeses(valor))}>
              Salvar no ano todo
            </Botao>
          </>
        )
      )}
    </div>
  )
}
