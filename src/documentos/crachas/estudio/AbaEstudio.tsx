/*
 * Shows the badge studio: the gallery of models and, when one is open, its drawing board beside a
 * panel for editing it. The open model, its unsaved flag and undo history come from the estudio
 * object passed in, which the child panels share; this component keeps just view state such as
 * zoom, panel and dialog. Two hooks prepare fonts and tinted signatures asynchronously, and a
 * third gathers the company data the board draws. Their results are passed to the board as they
 * arrive.
 */
import { Plus } from 'lucide-react'
import { type KeyboardEvent, useEffect, useMemo, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { coresClarasDaAssinatura, tingirAssinatura } from '../desenho/assinaturasClaras'
import { fontesDosModelos, prepararFontes } from '../desenho/fontesDosModelos'
import { assinaturaDaEmpresa } from '../guardar/assinaturaDaEmpresa'
import type { CrachasConfig, DadosDoCracha, ModeloDeCracha } from '../tipos'
import { BarraDoEstudio } from './BarraDoEstudio'
import { GaleriaDeModelos } from './GaleriaDeModelos'
import { JanelaNovoModelo } from './JanelaNovoModelo'
import { ListaDeCamadas } from './ListaDeCamadas'
import { PainelDeConferencia } from './PainelDeConferencia'
import { PainelDePor } from './PainelDePor'
import { PainelDoElemento } from './PainelDoElemento'
import { PainelDoModelo } from './PainelDoModelo'
import { Prancheta } from './Prancheta'
import type { Estudio } from './useEstudio'
import { useModelosGuardados } from './useModelosGuardados'

/**
 * The keys identify the panels and the values are their tab labels; the Painel type follows from
 * the keys.
 */
const PAINEIS = { elemento: 'Elemento', por: 'Pôr', camadas: 'Camadas', modelo: 'Modelo' }
type Painel = keyof typeof PAINEIS

/**
 * Kept in ascending order, since the zoom buttons move to the neighbouring position. It must
 * contain 1, the initial zoom, or indexOf would not find the starting place.
 */
const ZOOMS = [0.75, 1, 1.25, 1.5, 2, 3]
/**
 * Size before zoom when there is room: a card 50 mm high is drawn 300 px high.
 */
const PX_POR_MM = 6
/** O lugar das alças em volta do cartão. */
const BEIRADA = 48

/** No celular, o modelo que se abre fica abaixo de todos os outros. */
const trazerParaAVista = (area: HTMLElement | null) => {
  // Used as a ref, so it runs when the editor mounts for another model and receives null when it
  // leaves. In an 800 px window, a top at 500 scrolls into view and one at 300 stays put.
  if (area && area.getBoundingClientRect().top > innerHeight / 2) area.scrollIntoView({ block: 'start' })
}

interface Props {
  config: CrachasConfig | null
  modelos: readonly ModeloDeCracha[]
  empresas: readonly Empresa[]
  estudio: Estudio
}

/**
 * Text fields keep the browser's own undo; the studio's shortcuts do not apply while typing in
 * them.
 */
const ehCampoDeTexto = (alvo: EventTarget) => alvo instanceof Element && !!alvo.closest('input,textarea')

export function AbaEstudio({ config, modelos, empresas, estudio }: Props) {
  const { modelo, porSalvar, desfazer, refazer } = estudio
  const [painel, setPainel] = useState<Painel>('por')
  const [zoom, setZoom] = useState(1)
  const [criando, setCriando] = useState(false)
  // The measured width belongs to the box around the board and limits how large the card can be.
  const [caixa, largura] = useLarguraDoConteiner()
  const { salvar, duplicar, excluir, abrir, gravando } = useModelosGuardados(estudio, empresas)
  const dados = useDadosDoEstudio(modelo, config, empresas)
  const letras = useLetrasProntas(modelo)

  const lugar = ZOOMS.indexOf(zoom)
  // Past either end of the list the lookup is undefined and the result is null, which tells the
  // bar there is no further step that way.
  const irPara = (qual: number) => (ZOOMS[qual] ? () => setZoom(ZOOMS[qual]!) : null)
  // The height at which the card just fills the width left beside the handles. An 80 by 50 mm card
  // in 448 px has 400 px of width, so 250 px of height.
  const cabe = modelo ? ((largura - BEIRADA) * modelo.alturaMm) / modelo.larguraMm : 0
  // Takes the smaller of natural and fitting height, then applies the zoom: min(300, 250) at 1.5
  // gives 375. The floor of 80 covers the case where the width is still 0 and the fitting height
  // is negative. Zoom comes last, so an enlarged card may exceed the box, which scrolls.
  const alturaPx = modelo ? Math.max(80, Math.min(modelo.alturaMm * PX_POR_MM, cabe)) * zoom : 0

  function atalhos(evento: KeyboardEvent) {
    if (!(evento.ctrlKey || evento.metaKey) || ehCampoDeTexto(evento.target)) return
    // With Shift held the key arrives as 'Z', so it is lowered before comparing.
    const tecla = evento.key.toLowerCase()
    if (tecla !== 'z' && tecla !== 'y') return
    // Called only once the key is known to be ours, leaving shortcuts such as copy to the browser.
    evento.preventDefault()
    // Ctrl+Y and Ctrl+Shift+Z both redo, and plain Ctrl+Z undoes; Cmd works the same way.
    if (tecla === 'y' || evento.shiftKey) refazer()
    else desfazer()
  }

  // Shared by the gallery header and the empty state, of which just one is on screen.
  const novo = (
    <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
      Novo modelo
    </Botao>
  )
  // Two keys force a remount. The editor is keyed by model id, so opening another model starts its
  // panes afresh and triggers the scroll. The board is keyed by the loaded fonts, so text measured
  // with substitute letters is measured again when the real ones arrive. The notice about another
  // person's save is hidden while saving.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só ouve os atalhos de desfazer, que também são botões.
    <div className="flex min-w-0 flex-col gap-4" onKeyDown={atalhos}>
      {modelos.length || modelo ? (
        <section>
          <div className="mb-2 flex flex-wrap items-center justify-between gap-2">
            <h3 className="text-sm font-semibold text-slate-900">Modelos</h3>
            {novo}
          </div>
          <GaleriaDeModelos
            modelos={modelos}
            empresas={empresas}
            abertoId={modelo?.id}
            aoAbrir={abrir}
            aoDuplicar={duplicar}
            aoExcluir={excluir}
          />
        </section>
      ) : (
        <Vazio
          titulo="Nenhum modelo de crachá ainda"
          dica="Comece por um desenho pronto, na cor da empresa, e mude o que quiser."
          acao={novo}
        />
      )}
      {modelo && (
        <div
          key={modelo.id}
          ref={trazerParaAVista}
          className="grid scroll-mt-4 items-start gap-4 lg:grid-cols-[minmax(0,1fr)_22rem]"
        >
          <div className="flex min-w-0 flex-col gap-3">
            <div className="cartao flex flex-col gap-3">
              <div className="flex flex-wrap items-center justify-between gap-2">
                <h3 className="min-w-0 truncate font-semibold text-slate-900">{modelo.nome}</h3>
                <div className="flex items-center gap-3">
                  {porSalvar && <span className="text-sm text-amber-800">Por salvar</span>}
                  <Botao disabled={!porSalvar || gravando} onClick={salvar}>
                    {gravando ? 'Salvando…' : 'Salvar modelo'}
                  </Botao>
                </div>
              </div>
              {estudio.deOutro && !gravando && (
                <Aviso>
                  Outra pessoa salvou este modelo enquanto você o mudava. Se você salvar, vale o seu; para ver o dela,
                  desfaça as suas mudanças.
                </Aviso>
              )}
              <BarraDoEstudio estudio={estudio} zoom={{ mais: irPara(lugar + 1), menos: irPara(lugar - 1) }} />
              <div ref={caixa} className="max-h-[75dvh] overflow-auto rounded-lg bg-slate-200/70">
                <div className="mx-auto w-fit px-6 py-9">
                  <Prancheta
                    key={letras}
                    estudio={estudio}
                    dados={dados}
                    alturaPx={alturaPx}
                    aoEscolher={() => setPainel('elemento')}
                  />
                </div>
              </div>
            </div>
            <PainelDeConferencia estudio={estudio} />
          </div>
          <aside className="cartao flex min-w-0 flex-col gap-4">
            <Segmentos rotulo="Painel" valor={painel} opcoes={PAINEIS} aoMudar={setPainel} />
            {painel === 'elemento' && <PainelDoElemento estudio={estudio} />}
            {painel === 'por' && <PainelDePor estudio={estudio} />}
            {painel === 'camadas' && <ListaDeCamadas estudio={estudio} />}
            {painel === 'modelo' && <PainelDoModelo estudio={estudio} empresas={empresas} />}
          </aside>
        </div>
      )}
      {criando && (
        <JanelaNovoModelo
          empresas={empresas}
          aoFechar={() => setCriando(false)}
          aoCriar={async criado => {
            // The dialog closes first, then the new model opens marked as unsaved, so the save
            // button is available straight away.
            setCriando(false)
            await abrir(criado, { porSalvar: true })
          }}
        />
      )}
    </div>
  )
}

/** As letras do modelo que já chegaram: antes delas, o que cabe numa caixa se mediu por outras. */
function useLetrasProntas(modelo: ModeloDeCracha | null): string {
  const [prontas, setProntas] = useState('')
  // Sorted and joined into text, so the effect compares by value: the list is rebuilt on each
  // render but reruns nothing unless the fonts differ.
  const letras = modelo ? fontesDosModelos([modelo]).sort().join() : ''
  useEffect(() => {
    let saiu = false
    // An empty text is handled apart because ''.split(',') gives one empty name instead of an
    // empty list. A result arriving after cleanup is discarded, so a slow load for the previous
    // model cannot replace the current one.
    void prepararFontes(letras ? letras.split(',') : []).then(() => saiu || setProntas(letras))
    return () => {
      saiu = true
    }
  }, [letras])
  // Still holds the previous set while new fonts load; it changes once they are ready.
  return prontas
}

const SEM_ASSINATURAS: ReadonlyMap<string, string> = new Map()

/** A assinatura nas cores claras do modelo, que mudam enquanto se desenha. */
function useAssinaturasClaras(modelo: ModeloDeCracha | null, rubrica: string | undefined) {
  const [claras, setClaras] = useState(SEM_ASSINATURAS)
  // Joined text again serves as a stable dependency: moving an element tints nothing, while
  // changing one of these colours does.
  const cores = modelo ? coresClarasDaAssinatura(modelo).join() : ''
  useEffect(() => {
    let saiu = false
    // The earlier tints stay on screen until the new ones are ready, and results from an outdated
    // run are ignored.
    void tingirAssinatura(rubrica, cores ? cores.split(',') : []).then(feitas => saiu || setClaras(feitas))
    return () => {
      saiu = true
    }
  }, [rubrica, cores])
  return claras
}

/** Da empresa, o que vai sair no papel; da pessoa, o desenho só mostra o lugar. */
function useDadosDoEstudio(
  modelo: ModeloDeCracha | null,
  config: CrachasConfig | null,
  empresas: readonly Empresa[],
): DadosDoCracha {
  const empresaId = modelo?.empresaId ?? ''
  // Memoised so that the same config and company do not run the lookup again on each render.
  const assinatura = useMemo(() => assinaturaDaEmpresa(config, empresaId), [config, empresaId])
  const assinaturasClaras = useAssinaturasClaras(modelo, assinatura?.rubricaDataUrl)
  // The board receives the same object until the company, signature or tints change. The issue
  // date is read when the object is rebuilt. An unregistered company leaves the empresa key out
  // altogether instead of setting it to undefined.
  return useMemo(() => {
    const empresa = empresas.find(({ id }) => id === empresaId)
    return {
      ...(empresa && { empresa }),
      emissaoISO: hoje(),
      assinaturaDataUrl: assinatura?.rubricaDataUrl ?? null,
      assinaturasClaras,
      quemAutentica: assinatura,
    }
  }, [assinatura, assinaturasClaras, empresas, empresaId])
}
