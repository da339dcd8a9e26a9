/*
 * Shows the library of ready-made templates, grouped by category, each with buttons to preview it
 * or copy it. It holds no state: the caller says what is busy and which entries were already
 * copied, and receives the chosen entry through callbacks.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { ROTULOS_DO_MODO } from '../envelope/situacao'
import { BIBLIOTECA, type ModeloDaBiblioteca } from './biblioteca'
import { camposLivres } from './camposDaFicha'
import { ocupadoCom } from './LinhaDoModelo'

interface Props {
  /**
   * The mark of the action in progress, in the format built by `ocupadoCom`, or null when idle.
   */
  ocupado: string | null
  /** Os ids dos termos que a empresa já copiou. */
  jaCopiados: ReadonlySet<string>
  aoVer: (termo: ModeloDaBiblioteca) => void
  aoUsar: (termo: ModeloDaBiblioteca) => void
}

/**
 * While any action runs, every copy button is disabled, but just the card whose mark matches shows
 * “Copiando…”. An earlier copy brings up a notice and does not prevent another one; previewing
 * stays available throughout.
 */
function CartaoDoPronto({ termo, ocupado, jaCopiados, aoVer, aoUsar }: Props & { termo: ModeloDaBiblioteca }) {
  const { id, nome, descricao, modo, titulo, corpo } = termo
  // Title and body are searched as one text, with a space between them so that the end of one does
  // not run into the start of the other. Underscores become spaces for reading: a field called
  // `data_de_inicio` is shown as “data de inicio”.
  const livres = camposLivres(`${titulo} ${corpo}`).map(campo => campo.replaceAll('_', ' '))
  return (
    <li className="flex flex-col gap-1.5 rounded-lg border border-slate-200 bg-white p-3 text-sm">
      <div className="flex items-start justify-between gap-2">
        <h4 className="font-medium text-slate-900">{nome}</h4>
        <span className="shrink-0">
          <Selo tom={modo === 'ciencia' ? 'info' : 'ok'} semPonto>
            {ROTULOS_DO_MODO[modo]}
          </Selo>
        </span>
      </div>
      <p className="text-slate-700">{descricao}</p>
      {livres.length > 0 && <p className="text-xs text-slate-600">{`Você preenche: ${livres.join(', ')}`}</p>}
      {jaCopiados.has(id) && <p className="text-xs text-slate-600">Já tem uma cópia em “Meus modelos”.</p>}
      <div className="mt-auto flex flex-wrap gap-2 pt-2">
        <Botao variante="secundario" aria-label={`Ver ${nome}`} onClick={() => aoVer(termo)}>
          Ver
        </Botao>
        <Botao variante="secundario" disabled={!!ocupado} onClick={() => aoUsar(termo)}>
          {ocupado === ocupadoCom.copiar(id) ? 'Copiando…' : 'Usar este modelo'}
        </Botao>
      </div>
    </li>
  )
}

/**
 * Grouped once, when the module loads, since the library is a constant; the result is spread into
 * an array so that it can be mapped on each render.
 */
const POR_CATEGORIA = [...agruparPor(BIBLIOTECA, ({ categoria }) => categoria)]

/**
 * The same props go to every card; only `termo` differs.
 */
export const GaleriaDeProntos = (props: Props) => (
  <div className="flex flex-col gap-5">
    <Aviso>
      Os modelos prontos são TEXTO-BASE — revise com o seu jurídico antes de usar. “Usar este modelo” cria uma cópia na
      sua empresa, que você edita à vontade; o pronto continua aqui.
    </Aviso>
    {POR_CATEGORIA.map(([categoria, termos]) => (
      <section key={categoria} aria-label={categoria} className="flex flex-col gap-2">
        <h3 className="text-sm font-semibold text-slate-900">{categoria}</h3>
        <ul className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
          {termos.map(termo => (
            <CartaoDoPronto key={termo.id} termo={termo} {...props} />
          ))}
        </ul>
      </section>
    ))}
  </div>
)
