/*
 * Shows a person's markers as badges, at most three in view, and gathers the rest in a counter.
 */
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { MARCADORES, type MarcadorDaPrevia } from './marcadores'

interface Props {
  marcadores: readonly MarcadorDaPrevia[]
  faltas?: number
}

const MAXIMO_A_VISTA = 3

export function ChipsDeMarcadores({ marcadores, faltas = 0 }: Props) {
  // Walking `MARCADORES` gives the badges its order, not that of the prop, and drops markers
  // without a label.
  const chips = MARCADORES.filter(({ id, etiqueta }) => etiqueta && marcadores.includes(id)).map(
    ({ id, etiqueta, tom }) => ({
      id,
      tom,
      texto: id === 'com-faltas' ? pluralizar(faltas, 'falta', 'faltas') : etiqueta,
    }),
  )
  // With five badges, three are shown and "+2" carries the other two texts in its title.
  const ocultos = chips.slice(MAXIMO_A_VISTA)
  return (
    <>
      {chips.slice(0, MAXIMO_A_VISTA).map(({ id, tom, texto }) => (
        <Selo key={id} tom={tom} semPonto>
          {texto}
        </Selo>
      ))}
      {ocultos.length > 0 && (
        <Selo semPonto title={ocultos.map(({ texto }) => texto).join(', ')}>
          +{ocultos.length}
        </Selo>
      )}
    </>
  )
}
