/*
 * Covers what a portal screen shows when its content is missing, loading, failed or done.
 * EstadoDaParte is the switch: it takes the state of one part and picks the content, a refusal, a
 * failure with retry, or the skeleton. The refusal and the failure are both drawn through
 * VazioDoPortal, so they share one look. The failure also reads the portal context for its way
 * out, so it must be rendered inside the provider.
 */
import { CircleCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { usePortal } from '../contexto'
import type { EstadoDoPortalMeu } from '../usePortalMeu'
import { AvisoDoPortal, BotaoDoPortal, CartaoDoPortal } from './kit'

interface PropsDoVazio {
  icone?: ReactNode
  titulo: string
  texto?: ReactNode
  acao?: ReactNode
}

/**
 * A thin adapter: texto reaches the shared component as dica, and the other props keep their
 * names.
 */
export const VazioDoPortal = ({ icone, titulo, texto, acao }: PropsDoVazio) => (
  <Vazio icone={icone} titulo={titulo} dica={texto} acao={acao} />
)

/** As barras só aparecem depois de 300 ms: uma resposta rápida não pisca. */
export const EsqueletoDoPortal = ({ linhas = 4 }: { linhas?: number }) => (
  <div role="status">
    <span className="sr-only">Carregando</span>
    <div aria-hidden className="animate-esperar">
      <div className="flex animate-pulse flex-col gap-3">
        {Array.from({ length: linhas }, (_, i) => (
          <div key={i} className="h-14 rounded-xl bg-slate-200/80" />
        ))}
      </div>
    </div>
  </div>
)

interface PropsDaFalha {
  titulo: string
  texto: ReactNode
  tentar: () => void
}

export function FalhaComNovaTentativa({ titulo, texto, tentar }: PropsDaFalha) {
  const { tela, ir } = usePortal()
  // The second button must lead somewhere else. With tela "documentos" it goes to the start
  // through ir(''); on the start itself, where tela is "", that would change nothing, so it opens
  // "ajuda" instead.
  const outraSaida = tela ? { nome: 'Ir para o início', para: '' } : { nome: 'Abrir a Ajuda', para: 'ajuda' }
  return (
    <div role="alert">
      <VazioDoPortal
        titulo={titulo}
        texto={texto}
        acao={
          <>
            <BotaoDoPortal aoClicar={tentar}>Tentar de novo</BotaoDoPortal>
            <BotaoDoPortal tipo="segundo" aoClicar={() => ir(outraSaida.para)}>
              {outraSaida.nome}
            </BotaoDoPortal>
          </>
        }
      />
    </div>
  )
}

interface PropsDaParte<Dados> {
  estado: EstadoDoPortalMeu<Dados>
  /** Completa "Não deu para abrir …": "os seus documentos". */
  oQue: string
  linhas?: number
  /**
   * Called during render, and only once dados is there, so it never has to handle missing data.
   */
  children: (dados: Dados) => ReactNode
}

/** O conteúdo de uma parte, ou o porquê de ele não estar à vista. */
export function EstadoDaParte<Dados>({ estado, oQue, linhas, children }: PropsDaParte<Dados>) {
  const { dados, motivo, avisos, erro, recarregar } = estado
  // The order of the checks matters. Data wins over a reason or an error, so content already
  // loaded stays in view while erro is set. Each notice below it is keyed by its own text, so the
  // texts in avisos must differ from each other.
  if (dados)
    return (
      <>
        {children(dados)}
        {avisos.map(aviso => (
          <AvisoDoPortal key={aviso} tom="atencao">
            {aviso}
          </AvisoDoPortal>
        ))}
      </>
    )
  // A refusal is tested before erro and offers no retry button. An empty motivo.texto falls back
  // to the default sentence.
  if (motivo)
    return (
      <CartaoDoPortal>
        <VazioDoPortal
          titulo="Esta parte não está aberta para você"
          texto={motivo.texto || 'Se precisar dela, fale com o RH.'}
        />
      </CartaoDoPortal>
    )
  if (erro) return <FalhaComNovaTentativa titulo={`Não deu para abrir ${oQue}`} texto={erro} tentar={recarregar} />
  // Nothing has arrived yet. An undefined linhas triggers the skeleton's own default of 4 bars.
  return <EsqueletoDoPortal linhas={linhas} />
}

interface PropsDoSucesso {
  titulo: string
  texto?: ReactNode
  /** Os botões do que fazer a seguir. */
  children?: ReactNode
}

/**
 * The ref wraps the title and text but not children, which keeps the follow-up buttons outside the
 * element handed to ditoAoAparecer.
 */
export const SucessoDoPortal = ({ titulo, texto, children }: PropsDoSucesso) => (
  <div role="status" className="flex flex-col items-center gap-3 px-4 py-10 text-center">
    <CircleCheck aria-hidden size={48} strokeWidth={1.5} className="text-emerald-600" />
    <div ref={ditoAoAparecer} className="flex flex-col items-center gap-3">
      <p className="text-lg font-semibold text-slate-900">{titulo}</p>
      {texto && <p className="max-w-md text-base text-pretty text-slate-600">{texto}</p>}
    </div>
    {children && <div className="mt-2 flex flex-wrap justify-center gap-2">{children}</div>}
  </div>
)
