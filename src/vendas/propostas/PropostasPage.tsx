/*
 * Shows either the list of proposals or one open proposal, depending on the address. useChegadas
 * holds in memory what has to be poured into a proposal, whether from the comparison, a duplicate
 * or the "Nova proposta" button, and the page passes it on only to the proposal it names. The list
 * is limited to the user's companies, sorted by last update, then searched and filtered by
 * useListaFiltrada.
 */
import { FileText } from 'lucide-react'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { Botao } from '@/data/ui/pagina/Botao'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { lerDoComparador, PARAMETRO_DO_COMPARADOR } from '../comparar/levarParaAProposta'
import { diasDeValidadeRestantes, resumoDosPostos } from './leituraDaProposta'
import { type Chegada, NOVA, PropostaAberta } from './PropostaAberta'
import { JanelaDosParametros } from './tela/JanelaDosParametros'
import type { PropostaEmLista, StatusDaProposta } from './tipos'

/**
 * Keyed by the full status type, so a new status without a tone fails to compile.
 */
const TOM_DA_SITUACAO: Readonly<Record<StatusDaProposta, Tom>> = {
  Rascunho: 'neutro',
  Enviada: 'info',
  Aceita: 'ok',
  Recusada: 'grave',
}

const FILTROS = [
  { campo: 'situacao', rotulo: 'Situação', de: ({ status }: PropostaEmLista) => status },
  { campo: 'cliente', rotulo: 'Cliente', de: ({ clienteNome }: PropostaEmLista) => clienteNome || 'sem cliente' },
] as const

/**
 * Only a sent proposal has a running validity; the others give an empty text. With -3 days left it
 * reads as expired for 3 days, 0 as expiring today, and 5 as valid for 5 more.
 */
function validadeEmTexto(proposta: PropostaEmLista, agora: number): string {
  const dias = proposta.status === 'Enviada' ? diasDeValidadeRestantes(proposta, agora) : null
  if (dias === null) return ''
  if (dias < 0) return `vencida há ${pluralizar(-dias, 'dia', 'dias')}`
  return dias === 0 ? 'vence hoje' : `vale mais ${pluralizar(dias, 'dia', 'dias')}`
}

/**
 * Empty parts are dropped before joining, so a proposal without a number shows no stray separator.
 */
const numeroEPostos = (proposta: PropostaEmLista): string =>
  [proposta.numero && `nº ${proposta.numero}`, resumoDosPostos(proposta)].filter(Boolean).join(' · ')

/**
 * A function of agora because the validity text under the status depends on the current time.
 * Accessors return plain values with a fallback, while render decides what is displayed.
 */
const colunas = (agora: number): Coluna<PropostaEmLista>[] => [
  {
    key: 'cliente',
    header: 'Cliente',
    sortable: true,
    accessor: ({ clienteNome }) => clienteNome ?? '',
    cede: { peso: 3, minimoPx: 220 },
    render: proposta => <ComApoio apoio={[numeroEPostos(proposta)]}>{proposta.clienteNome || 'Sem cliente'}</ComApoio>,
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    accessor: ({ status }) => status,
    render: proposta => (
      <ComApoio apoio={[validadeEmTexto(proposta, agora)]}>
        <Selo tom={TOM_DA_SITUACAO[proposta.status]}>{proposta.status}</Selo>
      </ComApoio>
    ),
  },
  {
    key: 'valor',
    header: 'Por mês',
    align: 'right',
    sortable: true,
    // A proposal without valores counts as 0 here but shows a dash, so that it is not mistaken for
    // a price of zero.
    accessor: ({ valores }) => valores?.totalMensalCentavos ?? 0,
    render: ({ valores }) => (valores ? formatarCentavos(valores.totalMensalCentavos) : '—'),
  },
  {
    key: 'enviada',
    header: 'Enviada',
    sortable: true,
    accessor: ({ valores }) => valores?.enviadaEm ?? '',
    render: ({ valores }) => diaBr(valores?.enviadaEm) || '—',
  },
  {
    key: 'aberturas',
    header: 'Aberturas',
    align: 'right',
    sortable: true,
    accessor: ({ visualizacoes }) => visualizacoes ?? 0,
    // The dash means there are no valores; with them, a missing count is a real zero openings.
    render: ({ valores, visualizacoes }) => (valores ? (visualizacoes ?? 0) : '—'),
  },
]

/** A escala que o comparador mandou sai do endereço logo: recarregar a página não a traria outra vez. */
function useChegadas() {
  const notify = useToast()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const [chegada, setChegada] = useState<Chegada | null>(null)
  // vez grows by one with each arrival, so a second new proposal differs from the first. The
  // updater form reads the current value without a dependency, which keeps receber stable and out
  // of the reasons for the effect to run again.
  const receber = useCallback(
    (nova: Omit<Chegada, 'vez'>) => setChegada(atual => ({ ...nova, vez: (atual?.vez ?? 0) + 1 })),
    [],
  )
  const doComparador = endereco.get(PARAMETRO_DO_COMPARADOR)
  // Without an open proposal, the comparison goes to a new one.
  const para = endereco.get('proposta') ?? NOVA
  useEffect(() => {
    if (doComparador === null) return
    // Empty lists are enough because this reading only tests whether the text can be understood.
    // The raw text is what gets stored, and PropostaAberta interprets it later with the real
    // companies and rules.
    const lida = lerDoComparador(doComparador, { empresas: [], convencoes: [] })
    // Replacing the history entry keeps the back button from returning to the address that still
    // carries the comparison. The proposal is opened only if the text was readable; otherwise the
    // address keeps its current one and the user gets the notice.
    trocarEndereco(comParametros({ [PARAMETRO_DO_COMPARADOR]: '', ...(lida && { proposta: para }) }), { replace: true })
    if (lida) receber({ para, doComparador })
    else notify('Não consegui ler a escala que veio da comparação. Volte e toque em "Levar" de novo.', 'error')
  }, [doComparador, para, trocarEndereco, receber, notify])
  // chegando is true from the first render with the parameter until the address is cleaned, which
  // lets the page wait for the arrival to be stored.
  return { chegada, receber, esquecer: () => setChegada(null), chegando: doComparador !== null }
}

export function PropostasPage() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const agora = useAgora()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const { aberto, abrir, voltar } = useRegistroAberto('proposta')
  const { chegada, receber, esquecer, chegando } = useChegadas()
  const [comParametrosAbertos, setComParametrosAbertos] = useState(false)
  const { data, ...leitura } = useCollection('propostas_em_lista')
  const podeCriar = !!ator && atorPode(ator, 'inserir')
  const leadId = endereco.get('op')
  // An already open proposal takes precedence over the lead in op. A lead starts a new proposal
  // only for a user who may insert; for others the list appears.
  const id = aberto ?? (leadId && podeCriar ? NOVA : null)

  // filter returns a new array, so the in-place sort does not disturb data. A proposal with no
  // update time counts as 0 and goes last.
  const propostas = useMemo(
    () =>
      data
        .filter(({ empresaId }) => pertenceEmpresa(empresaId))
        .sort((a, b) => (paraMs(b.atualizadoEm) ?? 0) - (paraMs(a.atualizadoEm) ?? 0)),
    [data, pertenceEmpresa],
  )
  const lista = useListaFiltrada(propostas, {
    nomeDoItem: ['proposta', 'propostas'],
    busca: 'Cliente, número, local ou função…',
    nomeDe: ({ clienteNome }) => clienteNome,
    // Joined into one text so that a search also finds the number, the place and the posts, beyond
    // the client's name.
    extraDe: proposta => [proposta.numero, proposta.local, resumoDosPostos(proposta)].join(' '),
    filtros: FILTROS,
  })
  // Stays below all the hooks, which must run in the same order on each render. Rendering nothing
  // here prevents the editor from mounting before its arrival exists.
  if (chegando) return null
  // Já na lista: reabrir a mesma proposta poria os postos do comparador outra vez por cima dos dela.
  if (!id && chegada) esquecer()
  if (id) {
    // An arrival meant for another proposal is withheld. For a new one, vez becomes part of the
    // key, as in nova-1 and nova-2, so each arrival mounts a fresh editor instead of reusing the
    // previous form; a saved proposal keeps its id as key.
    const paraEsta = chegada?.para === id ? chegada : null
    // Saving a new proposal clears op in the same address change that sets its id. If op stayed,
    // going back to the list would open another new proposal for the same lead.
    return (
      <PropostaAberta
        key={id === NOVA ? `${NOVA}-${paraEsta?.vez}` : id}
        id={id}
        chegada={paraEsta}
        leadId={leadId}
        aoVoltar={voltar}
        aoGravarNova={nova => trocarEndereco(comParametros({ op: '', proposta: nova }), { replace: true })}
        aoDuplicar={trazido => {
          // The copied content is stored under NOVA before opening, so the new editor finds it as
          // its own arrival.
          receber({ para: NOVA, trazido })
          abrir(NOVA)
        }}
      />
    )
  }

  return (
    <TelaDeLista
      subtitulo="O preço de cada posto, os textos e a apresentação que o cliente lê."
      acoes={
        <OutrasAcoes>
          <Botao variante="secundario" onClick={() => setComParametrosAbertos(true)}>
            Parâmetros comerciais
          </Botao>
        </OutrasAcoes>
      }
      novo={
        podeCriar && {
          texto: 'Nova proposta',
          aoClicar() {
            // Brings no content, but the higher vez changes the key, so the form starts from
            // scratch.
            receber({ para: NOVA })
            abrir(NOVA)
          },
        }
      }
      leitura={leitura}
      oQue="as propostas"
      vazio={{
        icone: <FileText />,
        titulo: 'Nenhuma proposta',
        dica: 'Diga os postos que o cliente pediu: o preço, o documento e a apresentação saem deles.',
      }}
      lista={lista}
      semAchados="Nenhuma proposta com esses filtros."
      columns={colunas(agora)}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => abrir(id)}
      cartao={proposta => (
        <div className="flex flex-col items-start gap-1.5 *:first:w-full">
          <ComApoio apoio={[numeroEPostos(proposta)]}>{proposta.clienteNome || 'Sem cliente'}</ComApoio>
          <span className="flex w-full flex-wrap items-center gap-x-3 text-sm text-slate-600">
            <Selo tom={TOM_DA_SITUACAO[proposta.status]}>{proposta.status}</Selo>
            {validadeEmTexto(proposta, agora)}
            {proposta.valores && (
              <b className="ml-auto text-slate-900 tabular-nums">
                {formatarCentavos(proposta.valores.totalMensalCentavos)}
              </b>
            )}
          </span>
        </div>
      )}
    >
      {comParametrosAbertos && <JanelaDosParametros aoFechar={() => setComParametrosAbertos(false)} />}
    </TelaDeLista>
  )
}
