/*
 * Draws the screen where the payroll parameters are edited, with one unsaved draft shared by the
 * five tabs. The draft is read and changed through useRascunhoDosParametros: form and mudar go
 * down to the open tab, while saving and discarding stay in the sticky header, so an edit is kept
 * when the user moves to another tab. The open tab comes from the aba query parameter and the
 * block to scroll to from the URL hash, so a link can point at either. An error or a pending load
 * takes the place of the tab's content.
 */
import { type ComponentType, type CSSProperties, useEffect, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { juntarClasses } from '@/data/texto/basico'
import { cobrarCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { AbaDaFolha } from './AbaDaFolha'
import { AbaDosAvisos } from './AbaDosAvisos'
import { AbaDosBeneficios } from './AbaDosBeneficios'
import { AbaDosFeriados } from './AbaDosFeriados'
import { AbaDosPagamentos } from './AbaDosPagamentos'
import { ABAS, type IdDaAba } from './abas'
import { TravaDosParametrosDp } from './BlocoDosParametros'
import { CabecalhoDaAba, NavegacaoDasAbas, rolarAteOBloco } from './navegacao'
import { useCabecalhoPreso } from './useCabecalhoPreso'
import { type PropsDaAba, useRascunhoDosParametros } from './useRascunhoDosParametros'

/**
 * Being a Record over IdDaAba, this must have a component for each id in ABAS: a tab added there
 * does not compile until its content is set here.
 */
const CONTEUDO: Record<IdDaAba, ComponentType<PropsDaAba>> = {
  folha: AbaDaFolha,
  pagamento: AbaDosPagamentos,
  feriados: AbaDosFeriados,
  avisos: AbaDosAvisos,
  beneficios: AbaDosBeneficios,
}

export function ParametrosDpPage() {
  const { ator } = useAuth()
  const { form, mudar, carregando, erro, alterado, salvando, salvar, descartar } = useRascunhoDosParametros()
  const [endereco, setEndereco] = useSearchParams()
  const ancora = useLocation().hash.slice(1)
  // Serves as the key of the open tab. Fields such as NumeroDoParametro hold half-typed text in
  // their own state, which resetting the draft does not reach; a new key mounts them again and
  // drops that text.
  const [descartes, setDescartes] = useState(0)
  const { ref, topo, preso, altura } = useCabecalhoPreso()
  const espera = useEsperaDaRede(salvando)
  usePerguntaAoSair({ alterada: alterado, salvando })
  useEffect(() => {
    // Waits for the load to end, since the blocks of the tab are not drawn before it and there
    // would be nothing to scroll to.
    if (ancora && !carregando) rolarAteOBloco(ancora)
  }, [ancora, carregando])

  const podeMudar = !!ator && atorPode(ator, 'dpParametros')
  // An absent or unknown tab opens the first one: ?aba=xyz matches no entry, find gives undefined
  // and the id becomes 'folha'.
  const aba = ABAS.find(({ id }) => id === endereco.get('aba'))?.id ?? 'folha'
  const Conteudo = CONTEUDO[aba]
  function abrirAba(nova: IdDaAba) {
    // Changing tab unmounts its fields, and a refused text lives in the field alone, never in the
    // draft. A truthy answer here therefore keeps the user where they are.
    if (cobrarCampoSemValor(ref.current)) return
    // Replaces the whole query string, so other parameters do not survive, and reuses the history
    // entry, so Back leaves the screen instead of walking through the tabs.
    setEndereco({ aba: nova }, { replace: true })
    ref.current?.closest('main')?.scrollTo({ top: 0 })
  }

  return (
    <Pagina>
      <div
        ref={ref}
        style={{ top: topo }}
        className={juntarClasses(
          'sticky z-10 -mx-4 -my-2 flex flex-col gap-2 border-b bg-slate-50 px-4 py-2 sm:-mx-6 sm:px-6',
          preso ? 'border-slate-200' : 'border-transparent',
        )}
      >
        <div className="flex items-center gap-2">
          <h2 className="mr-auto text-xl font-semibold tracking-tight text-slate-900">Parâmetros DP</h2>
          <span role="status" className="text-sm text-amber-800 max-sm:sr-only">
            {espera || (alterado && 'Alterações não salvas.')}
          </span>
          {alterado && (
            <Botao
              variante="fantasma"
              disabled={salvando}
              onClick={() => {
                descartar()
                setDescartes(descartes + 1)
              }}
            >
              Descartar
            </Botao>
          )}
          {podeMudar && (
            <Botao disabled={!alterado || salvando} onClick={() => void salvar()}>
              {salvando ? 'Salvando…' : 'Salvar'}
            </Botao>
          )}
        </div>
        <div className="lg:hidden">
          <NavegacaoDasAbas forma="faixa" aba={aba} aoEscolher={abrirAba} />
        </div>
      </div>
      <FaixaDaCentral alcance="config_dp" tela={TELAS_DOS_CAMPOS.dp} />
      <div className="flex items-start gap-6" style={{ '--abaixo-do-cabecalho': `${altura + 12}px` } as CSSProperties}>
        <div className="sticky top-(--abaixo-do-cabecalho) w-64 shrink-0 max-lg:hidden">
          <NavegacaoDasAbas forma="lista" aba={aba} aoEscolher={abrirAba} />
        </div>
        <div className="flex max-w-5xl min-w-0 flex-1 flex-col gap-4">
          <CabecalhoDaAba aba={aba} />
          {erro ? (
            <ErroComTentar mensagem={erro} />
          ) : carregando ? (
            <Esqueleto linhas={3} altura="h-40" />
          ) : (
            <TravaDosParametrosDp podeMudar={podeMudar}>
              <Conteudo key={descartes} form={form} mudar={mudar} />
            </TravaDosParametrosDp>
          )}
        </div>
      </div>
    </Pagina>
  )
}
