import { Fragment } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { ApuracaoDoMes } from './apurarMes'
import { partesDaExplicacao } from './textos'

// No telefone, o dedo acerta também um pouco acima e abaixo do texto.
const DIA =
  'relative font-medium underline underline-offset-2 hover:no-underline ' +
  'pointer-coarse:after:absolute pointer-coarse:after:inset-x-0 pointer-coarse:after:-inset-y-1.5'

interface Props {
  apuracao: ApuracaoDoMes
  /** Abre o dia para lhe lançar a batida; ausente a quem não corrige o ponto. */
  aoCorrigir?: ((dia: Dia) => void) | undefined
}

/** Os dias em que falta uma batida, e o que isso custa no mês. */
export function AvisoDoDebito({ apuracao, aoCorrigir }: Props) {
  const { antes, dias, depois } = partesDaExplicacao(apuracao, aoCorrigir ? 'quem-corrige' : 'dp')
  if (!dias.length) return null
  return (
    <Aviso>
      {antes}
      {dias.map(({ data, texto }, i) => (
        <Fragment key={data}>
          {i > 0 && ', '}
          {aoCorrigir ? (
            <button type="button" title="Corrigir este dia" onClick={() => aoCorrigir(data)} className={DIA}>
              {texto}
            </button>
          ) : (
            texto
          )}
        </Fragment>
      ))}
      {depois}
    </Aviso>
  )
}
