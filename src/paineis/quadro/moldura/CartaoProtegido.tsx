/*
 * Catches what the children throw while drawing and shows a reason in the card's frame instead.
 * The failure lives in state: while it is null the children are drawn, and once set, render picks
 * the message by whether a piece of the page is missing and whether there is a server. A timer
 * clears it after a minute, so the children get another try. On a television nobody is editing, a
 * missing piece is thrown again for the boundary above to handle.
 */
import { Component, type ContextType, type ErrorInfo, type ReactNode } from 'react'
import { temServidor } from '@/data/offline/useTemServidor'
import { Botao } from '@/data/ui/pagina/Botao'
import { faltouUmPedaco } from '@/sessao/erros/pedacoQueFaltou'
import { carregarVersaoNova, ehVersaoAntiga } from '@/shell/erros/versaoAntiga'
import { ContextoDoPainel } from '../chao/usePainel'
import { MotivoDoCartao } from './linhas'
import { MolduraDoCartao } from './MolduraDoCartao'

const TENTAR_DE_NOVO_MS = 60_000

interface Props {
  titulo: string
  children: ReactNode
}

/**
 * The error is checked first, because an old version needs the new one loaded and not just a plain
 * reload.
 */
const recarregar = async (erro: unknown) => ((await ehVersaoAntiga(erro)) ? carregarVersaoNova() : location.reload())

/** O cartão que falha ao se desenhar não leva junto o painel inteiro, nem a televisão que ninguém vigia. */
export class CartaoProtegido extends Component<Props, { falha: { erro: unknown } | null }> {
  static override contextType = ContextoDoPainel
  declare context: ContextType<typeof ContextoDoPainel>
  override state = { falha: null as { erro: unknown } | null }
  private relogio: ReturnType<typeof setTimeout> | undefined

  static getDerivedStateFromError = (erro: unknown) => ({ falha: { erro } })

  override componentDidCatch(erro: unknown, { componentStack }: ErrorInfo): void {
    console.error(`[cartão ${this.props.titulo}]`, erro, componentStack)
    // Keeps one retry pending at a time. If the children fail again after the retry, the new
    // failure lands here and arms the next one.
    clearTimeout(this.relogio)
    this.relogio = setTimeout(() => this.setState({ falha: null }), TENTAR_DE_NOVO_MS)
  }

  override componentWillUnmount(): void {
    // A card taken off the panel must not be left with a timer that later sets its state.
    clearTimeout(this.relogio)
  }

  override render(): ReactNode {
    const { falha } = this.state
    if (!falha) return this.props.children
    const naoVeio = faltouUmPedaco(falha.erro)
    // O navegador não o volta a pedir.
    const soRecarregando = naoVeio && temServidor()
    const emMontagem = this.context?.emMontagem
    // Na parede ninguém toca em nada: a página recarrega-se sozinha. No editor, iria junto o que falta salvar.
    if (soRecarregando && this.context?.modo === 'tv' && !emMontagem) throw falha.erro
    return (
      <MolduraDoCartao titulo={this.props.titulo}>
        {soRecarregando ? (
          <>
            <MotivoDoCartao>Este cartão não chegou inteiro.</MotivoDoCartao>
            {!emMontagem && (
              <Botao variante="escritorio" className="mt-2" onClick={() => recarregar(falha.erro)}>
                Recarregar a página
              </Botao>
            )}
          </>
        ) : (
          <MotivoDoCartao>
            {naoVeio ? 'Este cartão precisa de conexão para abrir.' : 'Este cartão falhou, e tenta de novo sozinho.'}
          </MotivoDoCartao>
        )}
      </MolduraDoCartao>
    )
  }
}
