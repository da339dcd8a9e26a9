/*
 * Draws the frame around the screens under "/app": side menu, header, strips, the routed content
 * and, in the field app, a bottom bar. LayoutPrincipal first decides whether the device must
 * update or is blocked, and only otherwise mounts Moldura. Moldura derives title, focus and the
 * key of the main area from the current screen key, and owns the open state of the menu that
 * header, field bar and menu share. Pieces supplied by other rooms come through useSalas, each
 * behind its own error boundary and Suspense.
 */
import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { Menu } from 'lucide-react'
import { type ReactNode, Suspense, useRef, useState } from 'react'
import { Route, Routes } from 'react-router'
import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import { juntarClasses } from '@/data/texto/basico'
import { useTelaDeCelular, VoltarFechaJanelas } from '@/data/ui/janelas/voltarFechaJanela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { TituloDaTela } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { AvisoDeBateria } from '../aparelho/AvisoDeBateria'
import { useSinaisDoAparelho } from '../aparelho/useSinaisDoAparelho'
import { SeletorDeEmpresa } from '../empresa/SeletorDeEmpresa'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { useIdentidadeVisual } from '../identidade/useIdentidadeVisual'
import { type Pecas, type PropsDaBarra, type Tela, tela, telaFeita, useSalas } from '../inicio/salas'
import { ambienteDoSuporte } from '../inicio/suporte'
import { TelaDeAtualizacao } from '../inicio/TelaDeAtualizacao'
import { TelaCheia, TextoDaTela } from '../inicio/telasDeBloqueio'
import { useTituloDaAba } from '../inicio/tituloDaAba'
import { AvisoSemAcesso } from './AvisoSemAcesso'
import { APP_DE_CAMPO, ehTelaDoCampo, useUsaAppDeCampo } from './appDeCampo'
import { BotaoVoltar } from './BotaoVoltar'
import { FaixaDaLeitura } from './FaixaDaLeitura'
import { LugarDaFaixa } from './LugarDaFaixa'
import { MenuLateral } from './MenuLateral'
import { RotaDoModulo } from './RotaDoModulo'
import { SinoDePendencias } from './SinoDePendencias'
import { tituloDaTela, useChaveDaTela } from './telaAtual'
import { useFocoDaTela } from './useFocoDaTela'
import { useRolagemLembrada } from './useRolagemLembrada'

const HA_VERSAO_NOVA =
  'A central enviou uma nova versão do Relógio de Ponto. Se a tela estiver fixada, solte a fixação (botões Voltar + Recentes juntos) antes de instalar. Instala por cima — o pareamento é mantido.'

/** Chega depois da moldura, e uma falha sua não derruba o resto. */
const ParteDaMoldura = ({ Desenho, espera }: { Desenho: Tela; espera?: ReactNode }) => (
  <ErrorBoundary discreta>
    <Suspense fallback={espera}>
      <Desenho />
    </Suspense>
  </ErrorBoundary>
)

/**
 * The mapped type turns each key of Pecas into itself when its component fits Tela, and into never
 * otherwise; indexing by keyof Pecas then leaves a union of the accepted names. A piece that
 * requires props is therefore refused at compile time.
 */
interface PropsDaPeca {
  /** Das que se desenham sozinhas, sem que se lhes diga nada. */
  nome: { [Nome in keyof Pecas]: Pecas[Nome] extends Tela ? Nome : never }[keyof Pecas]
  /** O que fica no lugar dela até chegar. */
  espera?: ReactNode
}

/** O que outra sala põe na moldura; sem ela, não ocupa lugar. */
function Peca({ nome, espera }: PropsDaPeca) {
  // While pecas is undefined or lacks this name, nothing is drawn, not even espera. The
  // placeholder shows only once the piece is known and its code is still loading.
  const Desenho = useSalas().pecas?.[nome]
  return Desenho && <ParteDaMoldura Desenho={Desenho} espera={espera} />
}

/**
 * Created at module level so the component keeps one identity across all renders of Moldura.
 */
const SincronizadorDaBase = tela(() => import('@/data/base/SincronizadorDaBase'), 'SincronizadorDaBase')
const SincronizadorDosPapeis = tela(() => import('./SincronizadorDosPapeis'), 'SincronizadorDosPapeis')

interface PropsDoCabecalho extends PropsDaBarra {
  /**
   * Used as the heading and again as its tooltip, since truncation or the two-line clamp can cut
   * the visible text.
   */
  titulo: string
  /** No início do aplicativo de campo, a marca toma o lugar do nome da tela. */
  comMarca: boolean
}

/**
 * With comMarca the h1 is only hidden visually, so assistive technology still finds the screen's
 * name. The espera spans reserve room for the brand and the search, which keeps the buttons beside
 * them from jumping when those arrive.
 */
function Cabecalho({ titulo, comMarca, aoAbrirMenu }: PropsDoCabecalho) {
  const { profile } = useAuth()
  const salas = useSalas()
  return (
    <header className="cabecalho-da-moldura relative flex min-h-13 shrink-0 items-center border-b border-slate-200 bg-white px-1 sm:gap-1 sm:px-4 print:hidden">
      <BotaoIcone title="Abrir menu" className="lg:hidden" onClick={aoAbrirMenu}>
        <Menu aria-hidden size={20} />
      </BotaoIcone>
      <BotaoVoltar />
      <h1
        className={juntarClasses(
          'min-w-0 flex-1 font-medium text-slate-700 first-letter:uppercase sm:truncate sm:px-2',
          // Entre os botões, uma linha de celular só mostraria o começo do nome.
          'max-sm:line-clamp-2 max-sm:px-1 max-sm:text-[0.8125rem] max-sm:leading-4 max-sm:break-words max-sm:hyphens-auto',
          comMarca && 'sr-only',
          'lg:max-w-64 lg:flex-none lg:in-[header:has(~main[data-titulo-a-vista])]:sr-only',
        )}
        title={titulo}
      >
        {titulo}
      </h1>
      {comMarca && <Peca nome="marcaDoCampo" espera={<span className="flex-1" />} />}
      <Peca nome="buscaDoSistema" espera={<span className="w-9 md:w-56 lg:w-auto lg:flex-1" />} />
      <SeletorDeEmpresa />
      {telaFeita(salas, 'gestor-caixa') && <SinoDePendencias />}
      <Peca nome="botaoDeAjuda" />
      <span className="ml-1 max-w-48 truncate rounded-full bg-slate-100 px-3 py-1 text-sm text-slate-700 max-sm:hidden">
        {profile?.nome || 'Usuário'}
      </span>
    </header>
  )
}

/**
 * Draws nothing. As a component of its own, it takes the visual identity's updates without making
 * all of Moldura render again.
 */
function TituloDaAba({ titulo }: { titulo: string }) {
  useTituloDaAba(titulo, useIdentidadeVisual().nomeExibicao)
  return null
}

/**
 * The hook stands first in the && so that it runs on every render; swapped, it would be skipped on
 * screens outside the field app and break React's hook order.
 */
function useNoCampo(): boolean {
  const chave = useChaveDaTela()
  return useUsaAppDeCampo() && ehTelaDoCampo(chave)
}

function Moldura() {
  const { isSuperAdmin, orgId, role } = useAuth()
  // The same test EntradaDoApp uses for the support gate; here it only adds room at the foot of
  // the content.
  const emSuporte = isSuperAdmin && ambienteDoSuporte() === orgId
  const chave = useChaveDaTela()
  const titulo = tituloDaTela(chave, role)
  const noCampo = useNoCampo()
  // Taken straight from pecas instead of through Peca, which passes no props: this bar needs
  // aoAbrirMenu.
  const BarraDoCampo = useSalas().pecas?.barraDoCampo
  const [menuAberto, setMenuAberto] = useState(false)
  // The main element has chave as its key, so it is replaced when the screen changes. The hooks
  // and the skip button receive or read the ref itself, never a stored element, which would go
  // stale after the first navigation.
  const conteudo = useRef<HTMLElement>(null)
  useRolagemLembrada(conteudo)
  useFocoDaTela(conteudo, chave)
  const fechar = () => setMenuAberto(false)
  const abrirMenu = () => setMenuAberto(true)
  return (
    <div className="flex h-dvh overflow-hidden print:block print:h-auto print:overflow-visible">
      <button
        type="button"
        onClick={() => conteudo.current?.focus()}
        className="camada-aviso fixed top-2 left-2 rounded-md bg-white px-3 py-2 font-medium text-marca-700 shadow-lg not-focus:sr-only"
      >
        Ir para o conteúdo
      </button>
      <ParteDaMoldura Desenho={SincronizadorDaBase} />
      <Peca nome="travaDoContador" />
      <Peca nome="envioDeFotos" />
      <Peca nome="envioDeDocumentos" />
      {canalDoAparelho() !== 'web-computador' && <Peca nome="copiaParaBater" />}
      <Peca nome="chamadosDaCentral" />
      <TituloDaAba titulo={titulo} />
      <ParteDaMoldura Desenho={SincronizadorDosPapeis} />
      <MenuLateral aberto={menuAberto} aoFechar={fechar} />
      {menuAberto && (
        <button
          type="button"
          tabIndex={-1}
          aria-label="Fechar menu"
          onClick={fechar}
          className="camada-menu fixed inset-0 animate-surgir bg-veu/50 lg:hidden"
        />
      )}
      <div className="flex min-w-0 flex-1 flex-col">
        <Peca nome="seloDoSuporte" />
        <Peca nome="faixaDeExtratoAtrasado" espera={<LugarDaFaixa />} />
        <Peca nome="avisoDaJornada" />
        <FaixaDaLeitura />
        <AvisoSemAcesso />
        <Cabecalho titulo={titulo} comMarca={noCampo && chave === APP_DE_CAMPO} aoAbrirMenu={abrirMenu} />
        {/* A chave refaz a área a cada tela: a falha de uma não fica na frente da seguinte, e a rolagem volta ao alto. */}
        <main
          key={chave}
          ref={conteudo}
          tabIndex={-1}
          aria-label={titulo}
          className={juntarClasses(
            'relative min-h-0 flex-1 overflow-y-auto outline-none print:overflow-visible',
            // O selo flutua sobre o pé da página: o último botão dela precisa poder subir acima dele.
            emSuporte && 'pb-16',
          )}
        >
          <ErrorBoundary>
            <TituloDaTela value={titulo}>
              <Routes>
                <Route index element={<RotaDoModulo />} />
                <Route path=":key/*" element={<RotaDoModulo />} />
              </Routes>
            </TituloDaTela>
          </ErrorBoundary>
        </main>
        {noCampo && BarraDoCampo && (
          <ErrorBoundary discreta>
            <Suspense fallback={<div className="min-h-14 shrink-0 lg:hidden" />}>
              <BarraDoCampo aoAbrirMenu={abrirMenu} />
            </Suspense>
          </ErrorBoundary>
        )}
      </div>
    </div>
  )
}

/**
 * All hooks run before the first return, as React requires, whichever of the three results
 * follows.
 */
export function LayoutPrincipal() {
  const { signOut } = useAuth()
  const { bloqueado, atualizar, alertaDeBateria } = useSinaisDoAparelho()
  const noCampo = useNoCampo()
  useTelaDeCelular(noCampo)
  // Comes before the block check, so a native app that needs updating shows the update screen even
  // when blocked. In a browser atualizar has no effect here and the code goes on to the next test.
  if (atualizar && ehAplicativoNativo()) return <TelaDeAtualizacao texto={HA_VERSAO_NOVA} />
  // Moldura exists only on this path. When bloqueado turns true it is unmounted, together with the
  // synchronizers, the upload pieces and the open screen, and what remains is a message and the
  // way out.
  if (!bloqueado)
    return (
      <>
        <VoltarFechaJanelas value={noCampo}>
          <Moldura />
        </VoltarFechaJanelas>
        <AvisoDeBateria alerta={alertaDeBateria} />
      </>
    )
  return (
    <TelaCheia icone="🔒" titulo="Aparelho bloqueado">
      <TextoDaTela>Este aparelho foi bloqueado pelo administrador do sistema em Dispositivos → Aparelhos.</TextoDaTela>
      <Botao variante="secundario" onClick={() => void signOut()}>
        Sair
      </Botao>
    </TelaCheia>
  )
}
