/*
 * Lists what supervisors found during the visits, each with its photo if it has one, its post,
 * day, time and author, and a button that opens the execution it came from. It keeps no state: the
 * findings arrive ready and in order from the caller.
 */
import { diaBr } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import { horaDaVisita } from '../../visitar/visitaEstado'
import { FotosEmGrade } from '../FotosEmGrade'
import type { achadosDasVisitas } from './achados'

/**
 * Limits the list only; the heading still gives the full count. With 45 findings it says 45 and
 * the first 30 are listed.
 */
const ACHADOS_NA_TELA = 30

interface Props {
  /**
   * Taken from the function's return type, so a change to what achadosDasVisitas returns is
   * checked here too.
   */
  achados: ReturnType<typeof achadosDasVisitas>
  nomeDoPosto: (id: string) => string
  aoAbrir: (execId: string) => void
}

/** O que os supervisores acharam, e precisa de providência. */
export const AchadosDasVisitas = ({ achados, nomeDoPosto, aoAbrir }: Props) => (
  <section className="cartao">
    <h3 className="mb-2 font-semibold text-slate-900">
      📋 Achados da supervisão no período ({achados.length}) — o que precisa de providência
    </h3>
    <ul className="divide-y divide-slate-200">
      {achados.slice(0, ACHADOS_NA_TELA).map(({ execId, postoId, data: quando, em, supervisorNome, texto, foto }) => (
        <li key={`${execId}${postoId}${em}`} className="flex items-start gap-3 py-2.5">
          {foto && <FotosEmGrade fotos={[{ caminho: foto, titulo: `Achado — ${nomeDoPosto(postoId)}: ${texto}` }]} />}
          <div className="min-w-0 flex-1">
            <b className="font-semibold break-words text-slate-900">{texto}</b>
            <p className="text-sm text-slate-600">
              {[nomeDoPosto(postoId), diaBr(quando), horaDaVisita(em), supervisorNome].join(' · ')}
            </p>
          </div>
          <Botao variante="fantasma" onClick={() => aoAbrir(execId)}>
            Ver a rota
          </Botao>
        </li>
      ))}
    </ul>
  </section>
)
