/*
 * Contains a failure in its children, replacing them with a recovery screen, or with nothing when
 * discreta, while keeping typed text within reach. React first derives the error state, then the
 * fields are photographed before the DOM changes, and componentDidCatch reports the error and arms
 * the retry. Ordinary errors are retried by drawing the children again; a missing chunk needs a
 * page reload, after asking whether the version is old. Rescued texts are taken on mount and
 * handed back on unmount or before a reload.
 */
import { RefreshCw, TriangleAlert, WifiOff } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { vigiarDigitacao } from '@/data/trabalho/trabalhoEmAndamento'
import { Botao } from '@/data/ui/pagina/Botao'
import { lerFalha } from '@/sessao/erros/falha'
import { faltouUmPedaco } from '@/sessao/erros/pedacoQueFaltou'
import { CartaoDeTextos } from './CartaoDeTextos'
import { contarRecarga, recargasTentadas, tentarDeNovoEmMs } from './recargas'
import { sondarConexao } from './sondarConexao'
import {
  fotografarTextos,
  guardarAntesDeRecarregar,
  guardarTextos,
  type TextoResgatado,
  textosPerdidos,
  tomarTextos,
} from './textosResgatados'
import { carregarVersaoNova, ehVersaoAntiga } from './versaoAntiga'

const ESQUECER_REMONTAGENS_MS = 15 * 60_000

interface Props {
  children?: ReactNode
  aoFalhar?: (erro: unknown) => void
  /** Espera da primeira nova tentativa automática; sem ela, só a pessoa tenta de novo. */
  tentarSozinhoEmMs?: number
  /** Para um acessório da tela: se falhar, some, em vez de ocupar o lugar do que a pessoa veio fazer. */
  discreta?: boolean
}

interface Estado {
  hasError: boolean
  error: unknown
  atualizando: boolean
  /** Se o pedaço que faltou era de uma versão que saiu do ar; nulo enquanto não se sabe. */
  versaoAntiga: boolean | null
  textos: readonly TextoResgatado[]
}

type Fotografia = ReturnType<typeof fotografarTextos> | null

export class ErrorBoundary extends Component<Props, Estado, Fotografia> {
  override state: Estado = { hasError: false, error: null, atualizando: false, versaoAntiga: null, textos: [] }
  private relogio: ReturnType<typeof setTimeout> | undefined
  /**
   * Counts automatic retries of ordinary errors. It lives in the instance because drawing the
   * children again does not replace the boundary.
   */
  private remontagens = 0
  private ultimaRemontagem = 0
  private desmontado = false

  /**
   * textos is left out on purpose of the result: texts rescued earlier survive a new failure.
   * versaoAntiga goes back to null because the answer belonged to the previous error.
   */
  static getDerivedStateFromError(error: unknown): Partial<Estado> {
    return { hasError: true, error, atualizando: false, versaoAntiga: null }
  }

  override componentDidMount(): void {
    // StrictMode unmounts and mounts the same instance again, so the flag must be lowered here or
    // later checks would treat it as gone.
    this.desmontado = false
    vigiarDigitacao()
    const textos = tomarTextos()
    if (textos.length > 0) this.setState({ textos })
  }

  // O último momento em que os campos da tela que falhou ainda existem.
  override getSnapshotBeforeUpdate(_: Props, antes: Estado): Fotografia {
    // Only the passage from healthy to failed takes the photograph. The setState in
    // componentDidUpdate therefore cannot start a loop: by then antes.hasError is already true.
    return this.state.hasError && !antes.hasError ? fotografarTextos() : null
  }

  override componentDidUpdate(_: Props, __: Estado, fotografia: Fotografia): void {
    const perdidos = fotografia ? textosPerdidos(fotografia) : []
    if (perdidos.length > 0) this.setState({ textos: perdidos })
  }

  override componentDidCatch(erro: unknown, info: ErrorInfo): void {
    console.error('[ErrorBoundary]', erro, info.componentStack)
    try {
      this.props.aoFalhar?.(erro)
    } catch (outro) {
      console.error('[ErrorBoundary] aoFalhar falhou', outro)
    }
    // Comes after the try, so a reporter that throws does not prevent the automatic retry.
    this.armar()
    if (faltouUmPedaco(erro) && !this.props.discreta) void this.conferirVersao(erro)
  }

  override componentWillUnmount(): void {
    this.desmontado = true
    clearTimeout(this.relogio)
    // Hands the texts on, so that a boundary mounted later can take them.
    guardarTextos(this.state.textos)
  }

  private async conferirVersao(erro: unknown): Promise<void> {
    const versaoAntiga = await ehVersaoAntiga(erro)
    // The answer may arrive after a retry or another failure; comparing the error keeps it from
    // being applied to the wrong one.
    if (!this.desmontado && this.state.error === erro) this.setState({ versaoAntiga })
  }

  private armar(): void {
    const base = this.props.tentarSozinhoEmMs ?? 0
    // Written as a negation so that NaN is refused along with zero and negatives.
    if (!(base > 0) || this.desmontado) return
    if (Date.now() - this.ultimaRemontagem > ESQUECER_REMONTAGENS_MS) this.remontagens = 0
    // A reload destroys this instance, so attempts at a missing chunk are counted in recargas,
    // while ordinary errors use the local counter. With base 1000, attempts 0, 1 and 2 wait 1000,
    // 2000 and 4000 ms.
    const tentativa = faltouUmPedaco(this.state.error) ? recargasTentadas() : this.remontagens
    clearTimeout(this.relogio)
    this.relogio = setTimeout(() => void this.tentarSozinho(), tentarDeNovoEmMs(tentativa, base))
  }

  private async tentarSozinho(): Promise<void> {
    const { error } = this.state
    if (!faltouUmPedaco(error)) {
      this.remontagens++
      this.ultimaRemontagem = Date.now()
      return this.tentarDeNovo()
    }
    const comConexao = await sondarConexao()
    const versaoAntiga = comConexao && (await ehVersaoAntiga(error))
    // Both probes take time, and meanwhile the person may have left or retried.
    if (this.desmontado || !this.state.hasError) return
    // No connection: waits again without counting a reload, so being offline does not stretch the
    // interval.
    if (!comConexao) return this.armar()
    // When contarRecarga refuses, no timer is armed again and the button is the way forward.
    if (!contarRecarga()) return
    if (versaoAntiga) await this.carregarVersaoNova()
    else this.recarregar()
  }

  private readonly tentarDeNovo = (): void => {
    clearTimeout(this.relogio)
    // textos stays in the state, so the card remains beside the recovered screen.
    this.setState({ hasError: false, error: null })
  }

  private readonly recarregar = (): void => {
    // Must precede the reload, which discards the state held in memory.
    guardarAntesDeRecarregar(this.state.textos)
    location.reload()
  }

  private carregarVersaoNova(): Promise<void> {
    guardarAntesDeRecarregar(this.state.textos)
    return carregarVersaoNova()
  }

  private readonly handleAtualizar = async (): Promise<void> => {
    this.setState({ atualizando: true })
    // The new version is loaded only with the server answering; otherwise a plain reload leaves
    // the device's cached copy in place.
    if (await sondarConexao()) return this.carregarVersaoNova()
    this.recarregar()
  }

  override render(): ReactNode {
    const { hasError, textos } = this.state
    return (
      <>
        {hasError ? !this.props.discreta && this.desenharFalha() : this.props.children}
        {textos.length > 0 && <CartaoDeTextos textos={textos} aoFechar={() => this.setState({ textos: [] })} />}
      </>
    )
  }

  private desenharFalta(): ReactNode {
    const { atualizando, versaoAntiga } = this.state
    // Compared with false, so an undefined onLine does not count as offline.
    if (navigator.onLine === false)
      return (
        <Falha
          icone={<WifiOff />}
          titulo="Esta tela precisa de conexão"
          texto="Ela ainda não estava guardada neste aparelho. Quando o sinal voltar, toque abaixo para abrir."
        >
          <Botao onClick={this.recarregar}>Tentar novamente</Botao>
        </Falha>
      )
    // null means conferirVersao has not answered yet; guessing now could show the wrong advice for
    // a moment.
    if (versaoAntiga === null)
      return (
        <p role="status" className="animate-esperar p-6 text-sm text-slate-600">
          Conferindo a conexão…
        </p>
      )
    if (versaoAntiga)
      return (
        <Falha
          icone={<RefreshCw />}
          titulo="Saiu uma versão nova do sistema"
          texto="Sua tela estava aberta desde a versão anterior. Toque abaixo para carregar a mais recente — leva um instante."
        >
          <Botao disabled={atualizando} onClick={this.handleAtualizar}>
            Atualizar o sistema
          </Botao>
        </Falha>
      )
    return (
      <Falha
        icone={<WifiOff />}
        titulo="A conexão caiu"
        texto="Esta tela não chegou inteira. Toque abaixo para abri-la de novo."
      >
        <Botao onClick={this.recarregar}>Tentar novamente</Botao>
      </Falha>
    )
  }

  private desenharFalha(): ReactNode {
    const { error, atualizando } = this.state
    if (faltouUmPedaco(error)) return this.desenharFalta()
    return (
      <Falha
        icone={<TriangleAlert />}
        titulo="Algo deu errado neste módulo"
        texto={lerFalha(error).frase || 'Erro inesperado.'}
      >
        <Botao onClick={this.tentarDeNovo}>Tentar novamente</Botao>
        <Botao variante="fantasma" className="text-xs" disabled={atualizando} onClick={this.handleAtualizar}>
          Ainda com problema? Recarregar tudo
        </Botao>
      </Falha>
    )
  }
}

interface PropsDaFalha {
  icone: ReactNode
  titulo: string
  texto: string
  children: ReactNode
}

const Falha = ({ icone, titulo, texto, children }: PropsDaFalha) => (
  <div role="alert" className="flex min-h-[60dvh] flex-col items-center justify-center px-4 py-10 text-center">
    <div
      aria-hidden
      className="mb-4 flex size-12 items-center justify-center rounded-full bg-slate-100 text-slate-600 [&_svg]:size-6"
    >
      {icone}
    </div>
    <h2 className="text-lg font-semibold text-balance text-slate-900">{titulo}</h2>
    <p className="mt-1 max-w-md text-sm text-pretty break-words text-slate-600">{texto}</p>
    <div className="mt-5 flex flex-col items-center gap-2">{children}</div>
  </div>
)
