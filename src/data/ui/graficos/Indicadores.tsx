import type { ReactNode } from 'react'
import { useOQueFaltaNaTela } from '../../leituras/lerDeNovo'
import { juntarClasses } from '../../texto/basico'
import { corDoPonto, type Tom } from '../avisos/Selo'
import { comValoresInteiros } from '../textoDoNo'
import { corpoQueCabe } from './medidas'

export interface Indicador {
  id?: string
  rotulo: string
  valor: string | number
  apoio?: ReactNode
  tom?: Tom
  aoClicar?: () => void
  ativo?: boolean
}

const MOLDURA =
  '@container relative flex min-w-0 flex-col px-3 py-2 text-left max-sm:last:odd:col-span-2 ' +
  'border-slate-200 max-sm:even:border-l max-sm:nth-[n+3]:border-t sm:not-first:border-l'

const ESTILO_DO_ATIVO = 'bg-marca-50 after:absolute after:inset-x-0 after:bottom-0 after:h-0.5 after:bg-marca-600'

/** O mesmo corpo na fita e nos cartões soltos. */
export const NumeroDoIndicador = ({ children }: { children: ReactNode }) => (
  <span
    className="text-xl leading-7 font-semibold break-words text-slate-900 tabular-nums"
    style={{ fontSize: corpoQueCabe(children) }}
  >
    {comValoresInteiros(children)}
  </span>
)

function ConteudoDoIndicador({ rotulo, valor, apoio, tom = 'neutro' }: Indicador) {
  const falhou = useOQueFaltaNaTela() === 'falhou'
  // Com uma leitura falhada, nenhum pode ser só o que não chegou.
  const escrito = falhou && valor === 0 ? '—' : valor
  return (
    <>
      <span className="flex items-center gap-1.5 text-xs font-medium text-slate-600">
        {tom !== 'neutro' && (
          <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', corDoPonto[tom])} />
        )}
        <span className="min-w-0 truncate max-xl:whitespace-normal">{rotulo}</span>
      </span>
      <NumeroDoIndicador>{escrito}</NumeroDoIndicador>
      {apoio && <span className="text-xs text-slate-600">{apoio}</span>}
    </>
  )
}

interface PropsDosIndicadores {
  itens: readonly Indicador[]
  /** Numa tela larga, o nome fica ao lado do número: a lista de baixo sobe uma linha. */
  numaLinha?: boolean
}

// Sem o contêiner, que não mede o que tem dentro, cada um toma a largura do que diz.
const NUMA_LINHA =
  'xl:flex-row xl:items-baseline xl:gap-x-1.5 xl:px-2.5 xl:py-1 xl:[container-type:normal] ' +
  'xl:[&>:first-child]:min-w-0 xl:[&>:nth-child(2)]:shrink-0 xl:[&>:nth-child(2)]:text-base!'

/** Uma fita de números; os que se apertam filtram a lista embaixo. */
export const Indicadores = ({ itens, numaLinha }: PropsDosIndicadores) => (
  <div
    className={juntarClasses(
      'grid grid-cols-2 overflow-hidden rounded-lg border border-slate-200 bg-white shadow-xs sm:auto-cols-fr sm:grid-flow-col sm:grid-cols-none',
      numaLinha && 'xl:auto-cols-auto',
    )}
  >
    {itens.map(item => {
      const id = item.id ?? item.rotulo
      const moldura = juntarClasses(MOLDURA, item.ativo && ESTILO_DO_ATIVO, numaLinha && NUMA_LINHA)
      return item.aoClicar ? (
        <button
          key={id}
          type="button"
          data-indicador={id}
          aria-pressed={item.ativo ?? false}
          onClick={item.aoClicar}
          className={juntarClasses(moldura, '-outline-offset-2 transition-colors', !item.ativo && 'hover:bg-slate-50')}
        >
          <ConteudoDoIndicador {...item} />
        </button>
      ) : (
        <div key={id} data-indicador={id} className={moldura}>
          <ConteudoDoIndicador {...item} />
        </div>
      )
    })}
  </div>
)
