/*
 * Plays one television panel: useRodizio decides which screen is on air, and this component shows
 * it under the header, adding the strip when screens take turns. The navigation bar and the
 * floating controls swap places as full screen goes on and off. The stage gets the height left
 * below what sits above it, and that height is handed to the screens.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { useDoc } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import type { AreaDoCartao } from '../quadro/cartao'
import { useAlturaDaJanela } from '../quadro/chao/useAlturaDaJanela'
import type { PainelTv, TelaDoPainelTv } from '../quadro/tipos'
import { BarraDaTv } from './BarraDaTv'
import { CabecalhoDaTv } from './CabecalhoDaTv'
import { ControlesEmTelaCheia } from './ControlesEmTelaCheia'
import { FitaDasTelas } from './FitaDasTelas'
import { TelaDaParede } from './TelaDaParede'
import { useRodizio } from './useRodizio'
import { useTelaCheia } from './useTelaCheia'

const DO_DIA: readonly AreaDoCartao[] = ['operacao', 'ponto', 'rondas']

/**
 * One matching card is enough. An id the catalogue does not know counts as no match instead of
 * failing.
 */
const falaDoDia = ({ layout }: TelaDoPainelTv): boolean =>
  layout.some(({ id }) => {
    const cartao = cartaoDoCatalogo(idDoCartao(id))
    return cartao && DO_DIA.includes(cartao.area)
  })

/** O nome e a logo de quem a parede mostra: os da empresa, se é de uma só. */
function useMarcaDaParede(marca: { nome: string; logo: string }) {
  // Looks the company up among the visible ones, so with none selected, or one out of sight, both
  // name and logo fall back to the general brand. A company without a logo keeps its own name and
  // borrows the brand's logo.
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  const { data } = useDoc('empresas', empresaSelecionada || null)
  const empresa = empresasVisiveis.find(({ id }) => id === empresaSelecionada)
  return { nome: empresa?.nome ?? marca.nome, logo: (empresa && data?.logoDataUrl) || marca.logo }
}

const SemBlocos = () => (
  <div className="flex h-full flex-col items-center justify-center gap-1 text-center">
    <p className="text-xl text-(--tv-texto)">Nenhum bloco escolhido para esta televisão.</p>
    <p className="text-base text-(--tv-texto2)">Administração → Layout da TV.</p>
  </div>
)

interface Props {
  paineis: readonly PainelTv[]
  painel: PainelTv
  marca: { nome: string; logo: string }
  cor: string | undefined
}

export function ReprodutorDaTv({ paineis, painel, marca, cor }: Props) {
  const { atual, noRodizio, reveza, pausado, mostrar, andar, alternar, aoSilenciar } = useRodizio(painel.telas)
  const telaCheia = useTelaCheia()
  const irPara = useNavigate()
  const palco = useRef<HTMLDivElement>(null)
  const janela = useAlturaDaJanela()
  // Zero until the first measurement, which a layout effect makes before the browser paints.
  const [altura, setAltura] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: o que está acima do palco muda de altura com eles
  useLayoutEffect(() => {
    // With a window of 1080 and the stage starting at 130.4, the height is 949. Rounding down
    // keeps the stage from passing the bottom edge, and the floor of zero covers a header taller
    // than the window.
    const topo = palco.current?.getBoundingClientRect().top ?? 0
    setAltura(Math.max(0, Math.floor(janela - topo)))
  }, [janela, telaCheia.ativa, noRodizio.length])

  // Waits for full screen to end before navigating, so the dashboard does not open with it still
  // on.
  async function voltar() {
    await telaCheia.sair()
    irPara('/app/dashboard')
  }

  // Names just what can vary: the panel when there are several, the screen when they take turns.
  // With one panel and one screen the label is empty.
  const rotulo = [paineis.length > 1 && painel.nome, reveza && atual?.nome].filter(Boolean).join(' · ')
  // Every screen of the panel is rendered, and the flag tells each whether it is on air, so those
  // off air can still report through aoSilenciar. A current screen with an empty layout is not
  // flagged; the notice takes its place. With several panels, the attendance badge is allowed just
  // on screens holding a card about the day's work.
  return (
    <>
      {!telaCheia.ativa && (
        <BarraDaTv
          paineis={paineis}
          painelId={painel.id}
          aoEncher={telaCheia.disponivel ? telaCheia.alternar : undefined}
        />
      )}
      <CabecalhoDaTv
        {...useMarcaDaParede(marca)}
        rotulo={rotulo}
        comPresenca={paineis.length === 1 || (!!atual && falaDoDia(atual))}
      />
      {reveza && <FitaDasTelas telas={noRodizio} atualId={atual!.id} pausado={pausado} cor={cor} aoMostrar={mostrar} />}
      <div ref={palco} className="relative overflow-hidden" style={{ height: altura }}>
        {painel.telas.map(tela => (
          <TelaDaParede
            key={tela.id}
            tela={tela}
            atual={tela.id === atual?.id && tela.layout.length > 0}
            altura={altura}
            aoSilenciar={aoSilenciar}
          />
        ))}
        {!atual?.layout.length && <SemBlocos />}
      </div>
      {telaCheia.ativa && (
        <ControlesEmTelaCheia
          rodizio={reveza ? { pausado, alternar, andar } : undefined}
          aoSair={telaCheia.sair}
          aoVoltar={voltar}
        />
      )}
    </>
  )
}
