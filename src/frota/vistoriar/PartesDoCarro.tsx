/*
 * Lets the user check a car part by part, starting from a touch on the drawing or from a row in
 * the list. Both routes set the same local selection, which opens a panel for that part. The
 * panel's edits and photos go back to the parent through `mudar`, and the new form then repaints
 * the pins, the panel and the rows. Only the selection is kept here; the answers live in the form
 * and the photos behind `fotos`.
 */
import { useMemo, useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CarroDaVistoria } from '../desenho/CarroDaVistoria'
import { marcasDaVistoria } from '../desenho/marcas'
import { type GrupoDaParte, PARTES_DO_VEICULO, type ParteId } from '../regras/partesDoVeiculo'
import type { FormularioDeVistoria, ParteDaVistoria, PontoNoCarro, VistoriaAnterior } from '../tipos'
import { ParteEscolhida } from './ParteEscolhida'
import { juntarFotoDaParte, mudarParte } from './preencher'
import type { FotosDaVistoria } from './useVistoriaAMeio'

const GRUPOS: Readonly<Record<GrupoDaParte, string>> = {
  frente: 'Frente',
  lateral: 'Laterais',
  traseira: 'Traseira',
  alto: 'Teto',
  vidro: 'Vidros',
  luz: 'Luzes',
  roda: 'Rodas',
}

/** Uma lista curta já se vê inteira: é por ela que se confere uma moto, que o desenho não mostra. */
const POUCAS_PARTES = 8

/**
 * Only the id and the touched point are kept. The part's answers are read from the form on each
 * render, so the open panel can't show an old copy.
 */
interface Escolhida {
  id: ParteId
  /**
   * Null when the part was opened from the list, where no spot on the car was touched.
   */
  ponto: PontoNoCarro | null
}

/**
 * `mudar` takes a function of the current form, not a finished form, so a change made after a wait
 * builds on whatever was edited meanwhile.
 */
interface Props {
  form: FormularioDeVistoria
  anterior: VistoriaAnterior | null
  fotos: FotosDaVistoria
  mudar: (mudanca: (form: FormularioDeVistoria) => FormularioDeVistoria) => void
}

/** O desenho em que se tocam as partes, a que se escolheu e a lista delas. */
export function PartesDoCarro({ form, anterior, fotos, mudar }: Props) {
  const notify = useToast()
  const [escolhida, setEscolhida] = useState<Escolhida | null>(null)
  // Taken out so the memo can depend on it alone: typing in another field keeps this same object,
  // while `mudarParte` puts a new one in its place.
  const { partes } = form
  // O carro em três dimensões só se pinta de novo quando uma parte muda, e não a cada letra do formulário.
  const marcas = useMemo(() => marcasDaVistoria({ partes }, anterior), [partes, anterior])
  const numeroDe = new Map(marcas.alfinetes.map(({ parteId, numero }) => [parteId, numero]))
  // Each id must have an entry in PARTES_DO_VEICULO, because the grouping and the rows read
  // `grupo` and `nome` from it without a check.
  const previstas = form.partesPrevistas as ParteId[]
  const grupos = agruparPor(previstas, id => PARTES_DO_VEICULO[id].grupo)

  // The touched point is added only while the part has none, so the first one stays. With a touch
  // at [1, 1, 0] and the change { situacao: 'avaria' }, both are stored; with 'ok', `mudarParte`
  // drops the point again.
  function mudarEscolhida(mudanca: Partial<ParteDaVistoria>) {
    if (!escolhida) return
    const { id, ponto } = escolhida
    mudar(atual => mudarParte(atual, id, { ...(ponto && !atual.partes[id]?.ponto && { ponto }), ...mudanca }))
  }

  // The selection comes in as an argument, so the photo goes to the part it was taken for even if
  // another is picked during the wait. The path enters the form only after `tirar` succeeds; a
  // failure shows a notice and leaves the form as it was.
  async function fotografar({ id, ponto }: Escolhida, arquivo: File) {
    try {
      const { caminho } = await fotos.tirar(id, arquivo)
      mudar(atual => juntarFotoDaParte(atual, id, caminho, ponto))
    } catch (erro) {
      notify((erro as Error).message, 'error')
    }
  }

  function tirarFoto(id: ParteId, caminho: string) {
    fotos.largar(caminho)
    // Only the photo list changes: a part marked 'avaria' by its first photo stays so after the
    // last one is removed.
    mudar(atual => mudarParte(atual, id, { fotos: atual.partes[id]!.fotos.filter(outra => outra !== caminho) }))
  }

  return (
    <div className="flex flex-col gap-4">
      <CarroDaVistoria
        placa={form.placa}
        {...marcas}
        escolhida={escolhida?.id ?? null}
        previstas={previstas}
        aoEscolher={(id, ponto) => setEscolhida({ id: id as ParteId, ponto })}
      />
      {escolhida && (
        <ParteEscolhida
          parteId={escolhida.id}
          parte={form.partes[escolhida.id]}
          anterior={anterior?.partes[escolhida.id]}
          aoMudar={mudarEscolhida}
          aoFotografar={arquivo => fotografar(escolhida, arquivo)}
          aoTirarFoto={caminho => tirarFoto(escolhida.id, caminho)}
          aoFechar={() => setEscolhida(null)}
        />
      )}
      <details open={previstas.length <= POUCAS_PARTES} className="rounded-lg border border-slate-200">
        <summary className="alvo flex cursor-pointer items-center px-3 text-sm font-medium text-slate-700">
          Lista das partes
        </summary>
        <div className="flex flex-col gap-3 border-t border-slate-200 p-3">
          {[...grupos].map(([grupo, partes]) => (
            <div key={grupo}>
              <h5 className="mb-1 text-xs font-semibold text-slate-500">{GRUPOS[grupo]}</h5>
              <div className="grid gap-x-4 sm:grid-cols-2">
                {partes.map(id => (
                  <LinhaDaParte
                    key={id}
                    nome={PARTES_DO_VEICULO[id].nome}
                    parte={form.partes[id]}
                    numero={numeroDe.get(id)}
                    aoAbrir={() => setEscolhida({ id, ponto: null })}
                  />
                ))}
              </div>
            </div>
          ))}
        </div>
      </details>
    </div>
  )
}

interface PropsDaLinha {
  nome: string
  parte: ParteDaVistoria | undefined
  numero: number | undefined
  aoAbrir: () => void
}

/**
 * 'conferir' is what a row shows while the form has no entry for its part.
 */
const ESTADOS = {
  conferir: { texto: 'conferir', classe: 'bg-slate-100 text-slate-600' },
  ok: { texto: 'sem avaria', classe: 'bg-emerald-50 text-emerald-800' },
  avaria: { texto: 'avaria', classe: 'bg-red-50 text-red-800' },
}

function LinhaDaParte({ nome, parte, numero, aoAbrir }: PropsDaLinha) {
  const { texto, classe } = ESTADOS[parte?.situacao ?? 'conferir']
  const fotos = parte?.fotos.length ? ` · ${pluralizar(parte.fotos.length, 'foto', 'fotos')}` : ''
  return (
    <button
      type="button"
      onClick={aoAbrir}
      className="alvo flex items-center gap-2 rounded-md px-1.5 text-left text-sm text-slate-800 hover:bg-slate-50"
    >
      {numero && (
        <span className="grid size-5 shrink-0 place-items-center rounded-full bg-red-600 text-xs font-bold text-white">
          {numero}
        </span>
      )}
      <span className="min-w-0 flex-1 truncate">{nome}</span>
      <span className={juntarClasses('shrink-0 rounded-full px-2 py-0.5 text-xs', classe)}>{texto + fotos}</span>
    </button>
  )
}
