/*
 * Runs the register page for people hired by event. Stored records flow through three steps: the
 * merged ones are dropped and the rest sorted, the filters pick the visible ones, and the long
 * list draws a row for each. Filters live in two states that are joined before use, and one state,
 * aberta, says which window is open and for whom. The permissions of the signed-in user decide
 * which actions are handed down, with null or false standing for an action not offered. Marks for
 * the book are kept by id, apart from the filters.
 */
import { Plus, ScanFace, Users } from 'lucide-react'
import { lazy, Suspense, useMemo, useState } from 'react'
import { tiposDeGrupo } from '@/comunicacao/escritorio/direitos'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mudaRostos } from '@/ponto/rosto/regraDosRostos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { camposExtrasPara } from '../ajustes/cadastroExigido'
import { JanelaDoBook } from '../book/JanelaDoBook'
import type { LinksDosEventos } from '../links/conjuntoDeLinks'
import { PainelDosLinksPublicos } from '../links/PainelDosLinksPublicos'
import { cuidaDosLinks } from '../links/quemCuida'
import { useEventosConfig } from '../noite/useEventosConfig'
import { AtalhosDoCadastro } from './AtalhosDoCadastro'
import { CadastrosBarrados, CadastrosNaoAceitos, useCadastrosBarrados } from './CadastrosBarrados'
import { excluirPrestador } from './excluirPrestador'
import { FichaDoPrestador } from './FichaDoPrestador'
import { FichasRepetidas } from './FichasRepetidas'
import { BarraDeFiltrosDosPrestadores } from './FiltrosDaTela'
import {
  contarFiltros,
  type FiltrosDosPrestadores,
  filtrarPrestadores,
  filtrosDoAtalho,
  resumoDoCadastro,
  UM_A_UM,
} from './filtrosDosPrestadores'
import { GrupoDeVagasModal } from './GrupoDeVagasModal'
import { JanelaDoPrestador } from './JanelaDoPrestador'
import { JanelaDosRostos } from './JanelaDosRostos'
import { LinhaDoPrestador } from './LinhaDoPrestador'
import { PedidosPendentes } from './PedidosPendentes'

/**
 * React's lazy expects a module with a default export, so the named one is wrapped here. The face
 * capture code is only fetched when that window is first drawn.
 */
const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

/**
 * Serves as the starting value, as the base when a shortcut or a clear replaces the filters, and
 * as the yardstick for whether a shortcut is in use. A new fixed filter has to be listed here, or
 * clearing would not reset it.
 */
const SEM_FILTROS = {
  busca: '',
  funcao: '',
  status: '',
  cnv: '',
  reciclagem: '',
  rosto: '',
  pix: '',
  origem: '',
  autorizador: '',
}

/**
 * Kinds of extra field that get a filter; fields of other kinds are left out of the filter bar.
 */
const FILTRAVEIS = ['numero', 'simnao', 'escolha', 'multipla']

/**
 * Allows one window at a time. Windows about a person carry the id and not the record, so the
 * record is looked up again on each render and follows changes in the collection.
 */
type Aberta = { janela: 'ficha' | 'edicao' | 'rosto'; id: string } | { janela: 'nova' | 'book' | 'grupo' } | null

export function PrestadoresPage() {
  const { ator } = useAuth()
  const hoje = useHoje()
  const { data: guardados, carregando, erro } = useCollection('prestadores')
  const { cfg, funcoes } = useEventosConfig()
  const veValores = usePodeVerValores()
  const [escritos, mudarEscritos] = useFiltrosDaTela(SEM_FILTROS)
  // Filters on configurable fields and ranges, kept apart from the fixed ones. This is plain
  // component state, so it is lost when the page unmounts.
  const [doAmbiente, setDoAmbiente] = useState<Pick<FiltrosDosPrestadores, 'extras' | 'faixas'>>({})
  const [aberta, setAberta] = useState<Aberta>(null)
  // Fica por baixo da ficha que se abre dela: uma conferência de milhares de fotos não se recomeça.
  const [conferindoRostos, setConferindoRostos] = useState(false)
  // Marks outlive a change of filter: the book and group windows pick from prestadores, not from
  // visiveis, so someone marked and then filtered out of view is still included.
  const { ids: noBook, marca: marcaDoBook, definir: definirBook } = useMarcados()
  const digitando = useDigitando(escritos.busca)
  const { gravar, gravando } = useGravacao()
  const pode = (acao: string) => !!ator && atorPode(ator, acao)
  // Needs both the general edit permission and the rule for this face collection. It governs the
  // "Conferir os rostos" button and the face icon in each row.
  const mudaRosto = pode('editar') && !!ator && mudaRostos('biometria_eventos', ator)
  const links = useDoc('config', 'eventos_links')
  const barrados = useCadastrosBarrados().data.length
  // Has to match what the notices area shows: pending requests of records not merged, plus the
  // barred registrations only for those who may insert, since only they get that block. With 2
  // requests and 3 barred, one viewer reads 5 cases and another reads 2.
  const aDecidir = guardados.filter(p => p.alteracaoPendente && !p.juntadaEm).length + (pode('inserir') ? barrados : 0)
  const casosADecidir = pluralizar(aDecidir, 'caso a decidir', 'casos a decidir')
  const fazGrupo = !!ator && tiposDeGrupo(ator).includes('vagas')

  // Records with juntadaEm leave here, so the filters, the totals and the windows below never see
  // them. The filter also makes a fresh array, which lets sort work in place without reordering
  // the hook's data.
  const prestadores = useMemo(
    () => guardados.filter(p => !p.juntadaEm).sort((a, b) => compararTexto(a.nome, b.nome)),
    [guardados],
  )
  // Memoized because it is a dependency of the filtering and of the summary; a new object on each
  // render would make both run again every time. The Set gives them a quick lookup of who has a
  // face on record.
  const contexto = useMemo(
    () => ({ hoje, comRosto: new Set(prestadores.filter(p => p.temBiometria).map(({ id }) => id)) }),
    [hoje, prestadores],
  )
  const filtros = useMemo(() => ({ ...escritos, ...doAmbiente }), [escritos, doAmbiente])
  const visiveis = useMemo(() => filtrarPrestadores(prestadores, filtros, contexto), [prestadores, filtros, contexto])
  const resumo = useMemo(() => resumoDoCadastro(prestadores, contexto), [prestadores, contexto])
  const campos = camposExtrasPara(cfg, funcoes).filter(({ tipo }) => FILTRAVEIS.includes(tipo))

  // Replaces the filters instead of adding to them: starting from SEM_FILTROS, whatever is not
  // passed goes back to empty. Called with an empty object it clears everything, because extras
  // and faixas then become undefined.
  function escolher({ extras, faixas, ...fixos }: FiltrosDosPrestadores) {
    mudarEscritos({ ...SEM_FILTROS, ...fixos })
    setDoAmbiente({ extras, faixas })
  }
  // A shortcut counts as in use only when no extra or range filter is set and each fixed filter
  // equals what the shortcut would write. Adding one more filter by hand therefore turns it off,
  // and clicking a shortcut that is in use clears the filters.
  const emUso = (atalho: string) => {
    const dele: FiltrosDosPrestadores = { ...SEM_FILTROS, ...filtrosDoAtalho(atalho) }
    return !contarFiltros(doAmbiente) && UM_A_UM.every(nome => escritos[nome] === dele[nome])
  }

  // Becomes undefined if the record leaves the list, by deletion or merging, while its window is
  // open. The record, edit and face windows all require it, so they disappear without aberta
  // having to be reset.
  const fichaAberta = aberta && 'id' in aberta ? prestadores.find(({ id }) => id === aberta.id) : undefined
  // False without the insert permission. Used in the page header and again in the empty state,
  // where it appears only if there are no records at all, not when the filters hide everyone.
  const novo = pode('inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ janela: 'nova' })}>
      Novo prestador
    </Botao>
  )
  // While a write is running, aoExcluir is null for all rows, so a second deletion cannot be
  // started from the list. The key on JanelaDoPrestador makes React mount a new form when the
  // person changes, so typed values don't carry over from one record to another. Saving either
  // closes the form or, when aoSalvar receives a person, moves straight on to the face window,
  // which is drawn once that id is in the list.
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          <>
            {mudaRosto && (
              <OutrasAcoes>
                <Botao
                  variante="secundario"
                  icone={<ScanFace aria-hidden size={16} />}
                  onClick={() => setConferindoRostos(true)}
                >
                  Conferir os rostos
                </Botao>
              </OutrasAcoes>
            )}
            {novo}
          </>
        }
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os prestadores')} />}
      <AntesDaLista
        titulo={aDecidir ? `Resumo, e ${casosADecidir}` : 'Resumo'}
        tituloDosAvisos={aDecidir ? casosADecidir : 'Cadastros pelo link'}
        avisos={
          <>
            <PedidosPendentes prestadores={prestadores} />
            {pode('inserir') && <CadastrosBarrados />}
            {pode('inserir') && <CadastrosNaoAceitos />}
            {pode('excluir') && <FichasRepetidas prestadores={prestadores} />}
            <PainelDosLinksPublicos
              config={links.data as LinksDosEventos | null}
              carregado={!links.carregando}
              erro={links.erro}
              podeGerir={!!ator && cuidaDosLinks(ator)}
            />
          </>
        }
      >
        <AtalhosDoCadastro
          resumo={carregando || erro ? null : resumo}
          emUso={emUso}
          aoEscolher={atalho => escolher(emUso(atalho) ? {} : filtrosDoAtalho(atalho))}
        />
      </AntesDaLista>
      {(carregando || prestadores.length > 0) && (
        <BarraDeFiltrosDosPrestadores
          filtros={filtros}
          campos={campos}
          mostrando={visiveis.length}
          total={prestadores.length}
          aoLimpar={() => escolher({})}
          aoMudar={({ extras, faixas, ...fixos }) => {
            // A change that carries extras or faixas touches only that state, and its fixed fields
            // are ignored. The half that did not come keeps its earlier value: sending only faixas
            // preserves extras. Emptying one half thus takes an empty object, because undefined
            // reads as "not changed".
            if (extras || faixas)
              setDoAmbiente(antes => ({ extras: extras ?? antes.extras, faixas: faixas ?? antes.faixas }))
            else mudarEscritos(fixos)
          }}
        />
      )}
      {carregando && !prestadores.length && <Esqueleto linhas={6} altura="h-16" />}
      {!carregando && !erro && !visiveis.length && (
        <Vazio
          icone={<Users aria-hidden />}
          titulo={prestadores.length ? 'Ninguém combina com a busca e os filtros' : 'Nenhum prestador ainda'}
          dica={!prestadores.length && 'Quem trabalha por evento, fora do quadro, recebe por diária.'}
          acao={!prestadores.length && novo}
        />
      )}
      {noBook.size > 0 && (
        <Aviso
          gravidade="info"
          acoes={
            <>
              <Botao variante="escritorio" onClick={() => definirBook([])}>
                Desmarcar
              </Botao>
              {fazGrupo && (
                <Botao variante="escritorio" onClick={() => setAberta({ janela: 'grupo' })}>
                  Grupo de vagas
                </Botao>
              )}
              <Botao onClick={() => setAberta({ janela: 'book' })}>Montar o book</Botao>
            </>
          }
        >
          {pluralizar(noBook.size, 'marcado', 'marcados')} para o book{fazGrupo && ' ou para o grupo de vagas'}.
        </Aviso>
      )}
      {visiveis.length > 0 && (
        <ListaLonga
          itens={visiveis}
          idDe={({ id }) => id}
          className="flex flex-col gap-2 pb-2"
          alturaDoItem={68}
          digitando={digitando}
        >
          {p => (
            <LinhaDoPrestador
              prestador={p}
              hoje={hoje}
              veValores={veValores}
              noBook={marcaDoBook(p.id)}
              aoAbrir={() => setAberta({ janela: 'ficha', id: p.id })}
              aoEditar={pode('editar') ? () => setAberta({ janela: 'edicao', id: p.id }) : null}
              aoTirarFoto={mudaRosto ? () => setAberta({ janela: 'rosto', id: p.id }) : null}
              aoExcluir={
                pode('excluir') && !gravando
                  ? () => void gravar(() => excluirPrestador(p), 'excluir o prestador')
                  : null
              }
            />
          )}
        </ListaLonga>
      )}
      {conferindoRostos && (
        <JanelaDosRostos
          prestadores={prestadores}
          aoAbrir={id => setAberta({ janela: 'ficha', id })}
          aoFechar={() => setConferindoRostos(false)}
        />
      )}
      {aberta?.janela === 'ficha' && fichaAberta && (
        <FichaDoPrestador
          prestador={fichaAberta}
          temRosto={!!fichaAberta.temBiometria}
          aoEditar={pode('editar') ? () => setAberta({ janela: 'edicao', id: fichaAberta.id }) : null}
          aoFechar={() => setAberta(null)}
        />
      )}
      {(aberta?.janela === 'nova' || (aberta?.janela === 'edicao' && fichaAberta)) && (
        <JanelaDoPrestador
          key={fichaAberta?.id ?? 'nova'}
          prestador={fichaAberta ?? null}
          todos={prestadores}
          aoSalvar={rosto => setAberta(rosto && { janela: 'rosto', id: rosto.id })}
          aoFechar={() => setAberta(null)}
        />
      )}
      {aberta?.janela === 'rosto' && fichaAberta && (
        <Suspense>
          <FaceCaptureModal
            colecao="biometria_eventos"
            pessoaId={fichaAberta.id}
            nome={fichaAberta.nome}
            foto={fichaAberta.fotoUrl}
            aoConcluir={() => setAberta(null)}
            aoFechar={() => setAberta(null)}
          />
        </Suspense>
      )}
      {aberta?.janela === 'grupo' && (
        <GrupoDeVagasModal
          prestadores={prestadores.filter(({ id }) => noBook.has(id))}
          aoFechar={() => setAberta(null)}
        />
      )}
      {aberta?.janela === 'book' && (
        <JanelaDoBook
          pessoas={prestadores
            .filter(({ id }) => noBook.has(id))
            .map(prestador => ({ prestador, funcao: '', fotoUrl: prestador.fotoUrl ?? '' }))}
          titulo="Nossa equipe"
          identificacao=""
          aoFechar={() => setAberta(null)}
        />
      )}
    </Pagina>
  )
}
