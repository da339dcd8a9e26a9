/*
 * Puts together the screen where guards are followed and their declarations checked, one at a time
 * or in a batch. `useFila` joins employees and event freelancers into one queue, which feeds both
 * the list and the batch matching. The single path goes from a row's button to a file picker, then
 * to `anexarDeclaracao` and the dialog; the batch path goes from the title's button to a second
 * picker, then to the results card. Who lacks the right to edit sees the same list with null
 * actions and without the batch button.
 */
import { Files, ShieldCheck } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { useHoje } from '@/data/calendario/useHoje'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useFichasDaEquipe } from '../equipe/useQuadroDaEquipe'
import { direitosNaFicha } from '../ficha/direitos'
import type { SituacaoDaValidade } from '../validades'
import { filaDosVigilantes, ORDEM_DAS_SITUACOES, type VigilanteNaFila } from './filaDosVigilantes'
import { JanelaDaConferencia } from './JanelaDaConferencia'
import { type AcoesDoVigilante, LinhaDoVigilante } from './LinhaDoVigilante'
import { AndamentoDasDeclaracoes, LoteDeDeclaracoes } from './LoteDeDeclaracoes'
import { useConferenciaDaPf, useLoteDeDeclaracoes } from './useConferenciaDaPf'

/**
 * Label and tone of each indicator; the number and the click are added in `ListaDosVigilantes`, in
 * the order of `ORDEM_DAS_SITUACOES`.
 */
const SITUACOES: Record<SituacaoDaValidade, { rotulo: string; tom: Tom }> = {
  vencido: { rotulo: 'Com algo vencido', tom: 'grave' },
  'sem-data': { rotulo: 'Sem a data', tom: 'atencao' },
  vencendo: { rotulo: 'Vencem em 30 dias', tom: 'atencao' },
  ok: { rotulo: 'Em dia', tom: 'ok' },
}

/**
 * Reads both sources and returns one queue, with the loading and error states of the two reads
 * merged by `juntarLeituras`.
 */
function useFila() {
  const hoje = useHoje()
  const { pertenceEmpresa } = useEmpresa()
  const fichas = useFichasDaEquipe()
  const prestadores = useCollection('prestadores')
  // The company filter applies only to employees: everyone from `prestadores` passes, whichever
  // company is selected. `hoje` is a dependency because the situations are worked out against it,
  // so the queue is rebuilt when the day turns.
  const fila = useMemo(
    () =>
      filaDosVigilantes(fichas.data, prestadores.data, hoje).filter(
        ({ colecao, empresaId }) => colecao === 'prestadores' || pertenceEmpresa(empresaId),
      ),
    [fichas.data, prestadores.data, hoje, pertenceEmpresa],
  )
  return { fila, ...juntarLeituras(fichas, prestadores) }
}

interface PropsDaLista {
  fila: readonly VigilanteNaFila[]
  acoes: AcoesDoVigilante | null
}

/**
 * Both the starting value and what clearing goes back to. Kept outside the component so that it is
 * the same object at each render.
 */
const SEM_FILTROS = { busca: '', situacao: '' }

function ListaDosVigilantes({ fila, acoes }: PropsDaLista) {
  const [{ busca, situacao }, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // The situation cuts first and the search runs on what is left. Without a search text the
  // queue's own order is kept. The document is searched along with the name.
  const mostrados = useMemo(() => {
    const daSituacao = situacao ? fila.filter(linha => linha.situacao === situacao) : fila
    return buscarEOrdenar(daSituacao, busca, ({ nome }) => nome, {
      extraDe: ({ documento }) => documento,
      manterOrdemSemBusca: true,
    })
  }, [fila, situacao, busca])

  // The indicators count over `fila`, not over `mostrados`, so their numbers do not move when a
  // filter or a search narrows the list.
  return (
    <>
      <Indicadores
        itens={ORDEM_DAS_SITUACOES.map(qual => ({
          ...SITUACOES[qual],
          valor: fila.filter(linha => linha.situacao === qual).length.toLocaleString('pt-BR'),
          ativo: situacao === qual,
          // A second click on the active indicator takes the filter off: with `vencido` active,
          // clicking it again sets the situation to '' and the whole queue returns.
          aoClicar: () => filtrar({ situacao: situacao === qual ? '' : qual }),
        }))}
      />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder={acoes ? 'Buscar pelo nome ou CPF…' : 'Buscar pelo nome…'}
          />
        }
        mostrando={mostrados.length}
        total={fila.length}
        nomeDoItem={['vigilante', 'vigilantes']}
        extraAtivo={situacao !== ''}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      <Painel className="@container overflow-hidden">
        {mostrados.length === 0 ? (
          <Vazio titulo="Nenhum vigilante com estes filtros" />
        ) : (
          <ListaLonga itens={mostrados} idDe={({ colecao, id }) => `${colecao}/${id}`} alturaDoItem={80}>
            {linha => <LinhaDoVigilante linha={linha} acoes={acoes} />}
          </ListaLonga>
        )}
      </Painel>
    </>
  )
}

/** Quem pode assumir posto de vigilante, pelo que a Polícia Federal diz de cada um. */
export function RegularidadePfPage() {
  const { ator } = useAuth()
  const { fila, carregando, erro } = useFila()
  const umaAUma = useConferenciaDaPf()
  // Receives the complete queue, not the list as filtered on screen, so a search left typed does
  // not limit whom the batch can match.
  const lote = useLoteDeDeclaracoes(fila)
  // The pickers are opened by code, through these refs, from buttons placed elsewhere: one takes a
  // single file for a given row, the other takes several.
  const seletorDaLinha = useRef<HTMLInputElement>(null)
  const seletorDoLote = useRef<HTMLInputElement>(null)
  // Remembers which row asked for the file, since the picker hands back only the file. A ref is
  // enough: no drawing depends on it, and the value can be read at once by the callback.
  const linhaPedida = useRef<VigilanteNaFila>(null)
  // The row whose stored declaration is open in the viewer; null closes it.
  const [vendo, setVendo] = useState<VigilanteNaFila | null>(null)
  // Governs the batch button, the notice for those who only follow, and whether the rows receive
  // actions.
  const podeConferir = direitosNaFicha(ator, false).editar

  const { consultarNoPortalDaPf } = umaAUma
  // Kept stable because `LinhaDoVigilante` is memoized and compares this object by identity. It
  // changes only if `consultarNoPortalDaPf` does; the setter and the refs keep their identity
  // across renders.
  const acoes = useMemo<AcoesDoVigilante>(
    () => ({
      consultar: consultarNoPortalDaPf,
      anexar: linha => {
        // Must be set before the picker opens, or the chosen file would be attached to the row of
        // an earlier request, or dropped if there was none.
        linhaPedida.current = linha
        seletorDaLinha.current?.click()
      },
      ver: setVendo,
    }),
    [consultarNoPortalDaPf],
  )

  // In the body an error wins over loading, and loading over the empty queue, so an unfinished
  // read is not announced as having no guards. The batch card waits until `andamento` is null,
  // giving place to the progress. The dialog is keyed by the row's id: opening another person
  // mounts it anew and its checkbox starts ticked again.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Regularidade na Polícia Federal"
        subtitulo="Só assume posto de vigilante quem está ativo na PF, com a CNV e a reciclagem em dia."
        acoes={
          podeConferir && (
            <Botao
              variante={lote.resultados.length ? 'secundario' : 'primario'}
              icone={<Files aria-hidden size={16} />}
              disabled={lote.andamento !== null || carregando}
              onClick={() => seletorDoLote.current?.click()}
            >
              Conferir várias declarações
            </Botao>
          )
        }
      />
      <SeletorDeArquivo
        ref={seletorDaLinha}
        accept="application/pdf"
        aoEscolher={([arquivo]) => {
          if (linhaPedida.current) void umaAUma.anexarDeclaracao(linhaPedida.current, arquivo)
        }}
      />
      <SeletorDeArquivo
        ref={seletorDoLote}
        accept="application/pdf"
        multiple
        aoEscolher={arquivos => void lote.lerLoteDeDeclaracoes(arquivos)}
      />
      {lote.semPapel && (
        <Aviso
          gravidade="impede"
          papel="alert"
          acoes={
            <Botao variante="escritorio" onClick={lote.esquecerSemPapel}>
              Entendi
            </Botao>
          }
        >
          {lote.semPapel}
        </Aviso>
      )}
      {lote.andamento && <AndamentoDasDeclaracoes {...lote.andamento} />}
      {!lote.andamento && lote.resultados.length > 0 && (
        <LoteDeDeclaracoes
          resultados={lote.resultados}
          aoGravar={() => void lote.gravarLote()}
          aoDescartar={lote.descartar}
        />
      )}
      {!podeConferir && (
        <Aviso gravidade="info">
          Aqui você acompanha as validades. Quem confere as declarações é o departamento pessoal.
        </Aviso>
      )}
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os vigilantes')} />
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-16" />
      ) : fila.length === 0 ? (
        <Painel>
          <Vazio
            icone={<ShieldCheck aria-hidden />}
            titulo="Nenhum vigilante em atividade"
            dica="Entram aqui os colaboradores com cargo de vigilante e os freelancers de eventos com essa função."
          />
        </Painel>
      ) : (
        <ListaDosVigilantes fila={fila} acoes={podeConferir ? acoes : null} />
      )}
      {umaAUma.aberta && (
        <JanelaDaConferencia
          key={umaAUma.aberta.linha.id}
          aberta={umaAUma.aberta}
          gravando={umaAUma.gravando}
          aoGravar={guardarPdf => void umaAUma.gravarConferencia(guardarPdf)}
          aoFechar={umaAUma.fechar}
        />
      )}
      {vendo && (
        <VisualizadorDeAnexo
          url={vendo.declaracaoUrl}
          titulo={`Declaração de ${vendo.nome}`}
          aoFechar={() => setVendo(null)}
        />
      )}
    </Pagina>
  )
}
