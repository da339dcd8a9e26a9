/*
 * Draws the frame around the current portal screen: brand header, navigation bar, offline strip,
 * main area and the inactivity warning. It reads the screen name, network state and preferences
 * from usePortal, so it must be rendered inside the portal provider. The company id is exchanged
 * for a brand through the provider's source, while useSaidaPorInatividade decides when to warn,
 * when to cover the screen and when to call aoParar.
 */
import './portal.css'
import { Search, WifiOff } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { MarcaDoPortal } from '@/folha/contracheques/contracheque'
import { DialogoDoPortal } from './blocos/DialogoDoPortal'
import { BotaoDoPortal } from './blocos/kit'
import { usePortal } from './contexto'
import { limitesDoAparelho } from './inatividade'
import { barraDoPortal, nomeDaTela, type TelaDoMenu } from './menu'
import { useRolagemDoPortal } from './useRolagemDoPortal'
import { useSaidaPorInatividade } from './useSaidaPorInatividade'

interface Props {
  /** A empresa de quem entrou, que dá o nome e a marca ao portal. */
  empresaId: string | null
  /**
   * Feeds both the time limits and the inactivity hook itself, so the two agree about what kind of
   * device this is.
   */
  compartilhado: boolean
  aoParar: () => void
  /**
   * Asks to leave instead of leaving: PortalDaPessoa answers it by opening a confirmation window.
   */
  pedirSaida: () => void
  children: ReactNode
}

/**
 * Returns null until the brand arrives, and keeps it null if the first read fails; the header then
 * shows "Portal do Colaborador" and no logo.
 */
function useMarca(empresaId: string | null): MarcaDoPortal | null {
  const { fonte } = usePortal()
  const [marca, setMarca] = useState<MarcaDoPortal | null>(null)
  useEffect(() => {
    // Each run of the effect has its own flag. When the company changes or the shell unmounts, the
    // old run's flag turns false, so a late reply cannot overwrite the newer brand.
    let naTela = true
    fonte.marca(empresaId).then(
      lida => naTela && setMarca(lida),
      erro => console.warn('portal: a marca da empresa não abriu', erro),
    )
    return () => {
      naTela = false
    }
  }, [fonte, empresaId])
  return marca
}

/** Os inícios de caminho que acendem cada botão da barra; o que não está em nenhum outro é de "Mais". */
const NO_INICIO: ReadonlySet<string> = new Set(['', 'fazer', 'cadastro'])
/**
 * Home is tested first, so "fazer" and "cadastro" both light the button whose id is "". Any other
 * name lights its own button if barraDoPortal has one; otherwise the result is "mais". An address
 * that matches no screen therefore lights "mais" too.
 */
function botaoAceso(tela: string): string {
  if (NO_INICIO.has(tela)) return ''
  return barraDoPortal.some(({ id }) => id === tela) ? tela : 'mais'
}

const BotaoDaBarra = ({ tela, aceso, abrir }: { tela: TelaDoMenu; aceso: boolean; abrir: () => void }) => (
  <button
    type="button"
    aria-current={aceso ? 'page' : undefined}
    onClick={abrir}
    className={juntarClasses(
      'flex min-h-14 flex-1 flex-col items-center justify-center gap-0.5 rounded-lg px-2 text-xs font-medium transition-colors focus-visible:-outline-offset-2 lg:min-h-11 lg:flex-none lg:flex-row lg:gap-2 lg:px-3.5 lg:text-sm',
      aceso ? 'text-marca-700 lg:bg-marca-50' : 'text-slate-600 hover:text-slate-900',
    )}
  >
    <tela.icone aria-hidden size={22} strokeWidth={aceso ? 2.25 : 1.75} />
    {tela.nome}
  </button>
)

/** O que fica em volta de toda tela do portal. */
export function CascaDoPortal({ empresaId, compartilhado, aoParar, pedirSaida, children }: Props) {
  const { tela, ir, online, prefs } = usePortal()
  const marca = useMarca(empresaId)
  // avisando opens the question at the bottom of this component, and continuar is both its main
  // button and its fechar.
  const { avisando, coberto, continuar } = useSaidaPorInatividade(
    limitesDoAparelho(compartilhado),
    compartilhado,
    aoParar,
  )
  const aceso = botaoAceso(tela)
  useRolagemDoPortal()

  // As janelas se desenham fora daqui, e têm de mudar junto.
  useEffect(() => {
    // DialogoDoPortal renders straight into document.body, so a class on this component's own root
    // would not reach it. The cleanup takes the class off again, so pages shown after the portal
    // do not inherit the contrast.
    const { classList } = document.body
    classList.toggle('portal-contraste', prefs.maisContraste)
    return () => classList.remove('portal-contraste')
  }, [prefs.maisContraste])

  // This return stays below the hooks, which React needs in the same order on each render. While
  // covered, the screen is unmounted and loses its local state, but the provider above stays
  // mounted and keeps its drafts.
  if (coberto) return <div className="min-h-dvh bg-slate-50" />
  return (
    <div className="flex min-h-dvh flex-col bg-slate-50 text-base">
      <header className="border-b border-slate-200 bg-white lg:camada-menu lg:sticky lg:top-0">
        <div className="mx-auto flex min-h-14 max-w-6xl items-center gap-3 px-4 lg:px-6">
          {marca?.logoDataUrl && <img src={marca.logoDataUrl} alt="" className="max-h-8 max-w-28 object-contain" />}
          <p className="min-w-0 flex-1 truncate text-sm font-semibold text-slate-800">
            {marca?.nome ?? 'Portal do Colaborador'}
          </p>
          <BotaoIcone title="Buscar no portal" className="size-11 lg:order-last" onClick={() => ir('busca')}>
            <Search aria-hidden size={22} />
          </BotaoIcone>
          <nav
            aria-label="Portal"
            className="max-lg:camada-menu flex max-lg:fixed max-lg:inset-x-0 max-lg:bottom-0 max-lg:border-t max-lg:border-slate-200 max-lg:bg-white max-lg:pb-[env(safe-area-inset-bottom)] lg:gap-1"
          >
            {barraDoPortal.map(botao => (
              <BotaoDaBarra key={botao.id} tela={botao} aceso={botao.id === aceso} abrir={() => ir(botao.id)} />
            ))}
          </nav>
        </div>
      </header>
      {!online && (
        <p
          role="status"
          className="flex items-center justify-center gap-2 bg-amber-100 px-4 py-2 text-sm text-amber-950"
        >
          <WifiOff aria-hidden size={16} className="shrink-0" />
          <span ref={ditoAoAparecer}>Sem internet. O que já abriu continua aqui.</span>
        </p>
      )}
      <main
        aria-label={nomeDaTela(tela)}
        className="mx-auto flex w-full max-w-6xl flex-1 flex-col gap-5 px-4 pt-4 pb-24 lg:px-6 lg:pt-6 lg:pb-10"
      >
        {children}
      </main>
      {avisando && (
        <DialogoDoPortal
          titulo="Você ainda está aí?"
          fechar={continuar}
          soBotao
          rodape={
            <>
              <BotaoDoPortal aoClicar={continuar}>Continuar no portal</BotaoDoPortal>
              <BotaoDoPortal tipo="segundo" aoClicar={pedirSaida}>
                Sair agora
              </BotaoDoPortal>
            </>
          }
        >
          Este aparelho é de mais gente. Sem resposta, o portal sai sozinho em um minuto.
        </DialogoDoPortal>
      )}
    </div>
  )
}
