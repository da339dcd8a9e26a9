/*
 * Builds the documents screen: folder tree, filters, batch actions and the table. The envelopes
 * pass through two stages: `daAba` keeps those of the current tab, newest first, and `visiveis`
 * applies the filters to it. The tree, the totals and the sender options come from `daAba`, so
 * they do not shrink as the filters narrow, whereas the table shows `visiveis`. Marks are kept as
 * ids and turned back into documents when handed to the batch actions.
 */
import { FolderTree } from 'lucide-react'
import { memo, useEffect, useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ROTULOS_DA_SITUACAO, ROTULOS_DO_MODO } from '../../envelope/situacao'
import { ArvoreDePastas } from '../../organizar/ArvoreDePastas'
import { arvoreComPastasCriadas, normalizarPasta } from '../../organizar/pastas'
import type { Envelope, ModoDoEnvelope, SituacaoDoEnvelope } from '../../tipos'
import { inicioDaLista } from '../../useDocumentos'
import { useQuemAge } from '../useQuemAge'
import { AcoesDosMarcados } from './AcoesDosMarcados'
import { ABA_DOS_ARQUIVADOS, doMaisNovo, filtrarEnvelopes, prepararBusca } from './filtrarEnvelopes'
import { CartaoDoDocumento, colunasDosDocumentos } from './LinhaDoDocumento'

/**
 * An empty string means that filter is off. The object is both the starting value and what
 * clearing writes back, so a filter missing from it would not be cleared.
 */
export const SEM_FILTRO = { busca: '', situacao: '', pasta: '', etiqueta: '', remetente: '', modo: '', de: '', ate: '' }

interface Props {
  aba: string
  /** Os que não estão na lixeira. */
  envelopes: readonly Envelope[]
  /**
   * The skeleton appears only while there are no envelopes at all; a new reading over a filled
   * list leaves the table in place.
   */
  carregando: boolean
  erro: Error | null
  /**
   * `memo` compares props by reference, so the parent has to pass the same function and the same
   * array between renders; a new arrow function each time would redraw the whole list.
   */
  aoAbrir: (id: string) => void
}

/** Só se refaz com o que mostra: a leitura avisa a cada mudança de um documento, e a tabela mede as suas colunas. */
export const ListaDeDocumentos = memo(({ aba, envelopes, carregando, erro, aoAbrir }: Props) => {
  // One instant feeds both the filter and the chips of the rows, so a document found under a
  // situation shows that same situation.
  const agoraMs = useAgora(60_000)
  // `envia` governs the marking column and the action bar together: without it neither appears.
  const { envia } = useQuemAge()
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  // The ids are looked up in `daAba` and not in `visiveis` for the batch: a marked document that
  // the search hides still takes part, and one that is no longer in the tab drops out.
  const marcados = useMarcados()
  // Matters on narrow screens alone; from the `lg` width up, `lg:block` shows the tree whatever
  // this says, and the button that changes it is hidden.
  const [comPastas, setComPastas] = useState(false)
  const etiquetas = useCollection('assinaturas_etiquetas')
  const criadas = useCollection('assinaturas_pastas')

  // Já do mais novo ao mais antigo: o filtro, a cada tecla, só confere a ordem.
  const daAba = useMemo(
    () => envelopes.filter(({ arquivadoEm }) => !!arquivadoEm === (aba === ABA_DOS_ARQUIVADOS)).sort(doMaisNovo),
    [envelopes, aba],
  )
  // Prepares the search texts before anyone types. A change of tab or of the list aborts the
  // previous round, as does leaving the screen; texts already made stay in the cache and are not
  // made again for the same objects.
  useEffect(() => {
    const parada = new AbortController()
    void prepararBusca(daAba, parada.signal)
    return () => parada.abort()
  }, [daAba])
  const visiveis = useMemo(
    () =>
      filtrarEnvelopes(
        daAba,
        {
          ...filtro,
          aba,
          situacao: (filtro.situacao as SituacaoDoEnvelope) || 'todas',
          modo: (filtro.modo as ModoDoEnvelope) || 'todos',
        },
        agoraMs,
      ),
    [daAba, filtro, aba, agoraMs],
  )
  const arvore = useMemo(() => arvoreComPastasCriadas(daAba, criadas.data), [daAba, criadas.data])
  // Uses the same `normalizarPasta` test that the filter applies for `SEM_PASTA`, so this count
  // equals what that choice lists when no other filter is on.
  const semPasta = useMemo(() => daAba.filter(({ pasta }) => !normalizarPasta(pasta)).length, [daAba])
  // Taken from the tab and not from the visible rows; otherwise choosing one sender would remove
  // the others from the menu.
  const remetentes = useMemo(() => opcoesDosValores(daAba, ({ criadoPorNome }) => criadoPorNome), [daAba])
  // A lookup by id spares each row a search through the tags, and the memo keeps the map until the
  // tags change.
  const porId = useMemo(() => mapaPorId(etiquetas.data), [etiquetas.data])

  // Has to stay below the hooks: returning earlier would change how many hooks run between
  // renders, which React does not allow.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos')} />
  // The same object goes to the columns and to the cards, so both shapes get the same marks, tags
  // and instant.
  const linha = { marcados, etiquetas: porId, agora: new Date(agoraMs).toISOString(), podeMarcar: envia }
  // Compared as text with `filtro.de` at the end. The note goes away only when a start date is
  // filled in and falls before this one; an empty date, or one equal to it, keeps the note in
  // view.
  const desde = inicioDaLista()
  return (
    <div className="grid items-start gap-4 lg:grid-cols-[14rem_minmax(0,1fr)]">
      <div className={juntarClasses('cartao p-2 lg:block', !comPastas && 'hidden')}>
        <ArvoreDePastas
          arvore={arvore}
          atual={filtro.pasta}
          aoEscolher={pasta => filtrar({ pasta })}
          total={daAba.length}
          semPasta={semPasta}
        />
      </div>
      <div className="flex min-w-0 flex-col gap-3">
        <FiltrosDaLista
          busca={
            <CaixaDeBusca
              valor={filtro.busca}
              aoMudar={busca => filtrar({ busca })}
              placeholder="Documento, pessoa, pasta…"
            />
          }
          filtros={[
            {
              rotulo: 'Situação',
              valor: filtro.situacao,
              opcoes: ROTULOS_DA_SITUACAO,
              todos: 'Todas',
              ordenar: false,
              // Each control hands `filtrar` just the key it changes, while clearing hands over
              // the whole `SEM_FILTRO`.
              aoMudar: situacao => filtrar({ situacao }),
            },
            {
              rotulo: 'Etiqueta',
              valor: filtro.etiqueta,
              opcoes: etiquetas.data,
              todos: 'Todas',
              aoMudar: etiqueta => filtrar({ etiqueta }),
            },
            {
              rotulo: 'Enviado por',
              valor: filtro.remetente,
              opcoes: remetentes,
              aoMudar: remetente => filtrar({ remetente }),
            },
            { rotulo: 'Tipo', valor: filtro.modo, opcoes: ROTULOS_DO_MODO, aoMudar: modo => filtrar({ modo }) },
          ]}
          mais={
            <>
              <CampoDeFiltro nome="Enviado desde">
                <CampoData value={filtro.de} max={filtro.ate} aoMudar={de => filtrar({ de })} />
              </CampoDeFiltro>
              <CampoDeFiltro nome="Enviado até">
                <CampoData value={filtro.ate} min={filtro.de} aoMudar={ate => filtrar({ ate })} />
              </CampoDeFiltro>
            </>
          }
          maisEmUso={!!(filtro.de || filtro.ate)}
          extraAtivo={!!filtro.pasta}
          aoLimpar={() => filtrar(SEM_FILTRO)}
          mostrando={visiveis.length}
          total={daAba.length}
          nomeDoItem={['documento', 'documentos']}
          acoes={
            <Botao
              variante="secundario"
              icone={<FolderTree aria-hidden size={16} />}
              aria-expanded={comPastas}
              className="lg:hidden"
              onClick={() => setComPastas(!comPastas)}
            >
              <span className="max-sm:sr-only">Pastas</span>
            </Botao>
          }
        />
        {envia && (
          <AcoesDosMarcados
            marcados={daAba.filter(({ id }) => marcados.ids.has(id))}
            arquivados={aba === ABA_DOS_ARQUIVADOS}
            aoDesmarcar={() => marcados.definir([])}
          />
        )}
        {carregando && !envelopes.length ? (
          <Esqueleto linhas={6} altura="h-14" />
        ) : (
          <DataTable
            noEndereco
            columns={colunasDosDocumentos(linha, visiveis)}
            data={visiveis}
            getRowId={({ id }) => id}
            aoAbrir={({ id }) => aoAbrir(id)}
            classeDaLinha={({ id }) => marcados.ids.has(id) && 'bg-marca-50'}
            cartao={envelope => <CartaoDoDocumento envelope={envelope} {...linha} />}
            emptyMessage={
              daAba.length
                ? 'Nenhum documento com estes filtros.'
                : aba === ABA_DOS_ARQUIVADOS
                  ? 'Nenhum documento arquivado.'
                  : 'Nenhum documento ainda. Comece por “Novo documento”.'
            }
          />
        )}
        {!(filtro.de && filtro.de < desde) && (
          <p className="text-xs text-slate-600">
            Espelhos de ponto encerrados antes de {diaBr(desde)} só aparecem com uma data anterior em “Enviado desde”.
          </p>
        )}
      </div>
    </div>
  )
})
