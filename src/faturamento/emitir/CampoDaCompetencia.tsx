import type { ComponentProps } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { deslocarCompetencia, MESES_DA_JANELA } from './aFaturar'

type Props = Omit<ComponentProps<typeof Selecao>, 'value' | 'onChange'> & { valor: Mes; aoMudar: (mes: Mes) => void }

/** Os meses que o "a faturar" enxerga, do atual para trás. */
export function CampoDaCompetencia({ valor, aoMudar, ...resto }: Props) {
  const daJanela = Array.from({ length: MESES_DA_JANELA + 1 }, (_, i) => deslocarCompetencia(hoje(), -i))
  return (
    <Selecao {...resto} value={valor} onChange={({ target }) => aoMudar(target.value)}>
      {[...new Set([...daJanela, valor])]
        .sort()
        .reverse()
        .map(mes => (
          <option key={mes} value={mes}>
            {competenciaPorExtenso(mes)}
          </option>
        ))}
    </Selecao>
  )
}
