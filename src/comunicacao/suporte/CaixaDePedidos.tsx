/*
 * Shows support requests in two columns, a filtered list and the conversation of the open one.
 * `usePedidosDeSuporte` brings the requests for the scope and period; the view and the search then
 * narrow them in memory. The open request is kept in the URL and looked up among all the requests
 * read, so changing the view or the search does not close its conversation. Whether
 * `nomeDaEmpresa` was given decides between the platform's views and the company's.
 */
import { LifeBuoy } from 'lucide-react'
import { type ReactNode, useMemo } from 'react'
import { normalizarTexto, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { DuasColunas } from '../conversas/tela/DuasColunas'
import { ConversaDoPedido } from './ConversaDoPedido'
import { LinhaDoPedido } from './LinhaDoPedido'
import { ESPERAM_A_PLATAFORMA, numeroDoPedido } from './situacoes'
import type { PedidoDeSuporte } from './tipos'
import { type EscopoDoSuporte, usePedidosDeSuporte } from './usePedidosDeSuporte'

const TODOS = { valor: 'todos', rotulo: 'Todos' }
const VISTAS: Record<'plataforma' | 'empresa', readonly { valor: string; rotulo: string }[]> = {
  plataforma: [{ valor: 'esperam', rotulo: 'Esperam resposta' }, TODOS, { valor: 'resolvidos', rotulo: 'Resolvidos' }],
  empresa: [TODOS, { valor: 'abertos', rotulo: 'Abertos' }, { valor: 'resolvidos', rotulo: 'Resolvidos' }],
}
const MOSTRAM: Readonly<Record<string, (pedido: PedidoDeSuporte) => boolean>> = {
  esperam: ({ situacao }) => ESPERAM_A_PLATAFORMA.includes(situacao),
  // Open is whatever is not resolved, so a request in 'aguardando-cliente' counts as open even
  // though it waits for the client.
  abertos: ({ situacao }) => situacao !== 'resolvido',
  resolvidos: ({ situacao }) => situacao === 'resolvido',
}

interface Props {
  escopo: EscopoDoSuporte
  /** O nome de cada empresa, para a equipe da plataforma. */
  nomeDaEmpresa?: (orgId: string) => string
  semNenhum: ReactNode
}

export function CaixaDePedidos({ escopo, nomeDaEmpresa, semNenhum }: Props) {
  const { orgId, uid } = useAuth()
  const [parametros, trocar] = useParametrosDaUrl()
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const vistas = VISTAS[nomeDaEmpresa ? 'plataforma' : 'empresa']
  const [vista, setVista] = useVistaDaTela('vista', vistas)
  // Only the scope, the period and who is signed in go to this hook; the view and the search are
  // applied below to what it returns.
  const { pedidos, carregando, erro } = usePedidosDeSuporte(escopo, orgId ?? '', uid ?? '', periodo)

  // Living in the URL, the open request survives a reload and can be reached by a link.
  const abertoId = parametros.get('pedido') ?? ''
  const abrir = (pedido: string) => trocar(comParametros({ pedido }))
  const visiveis = useMemo(() => {
    const procurado = normalizarTexto(busca)
    // Joins the fields into one text, so a single search box covers subject, author, number and
    // company. A company name that is absent joins as an empty piece, not as the word 'undefined'.
    const texto = ({ assunto, autorNome, numero, orgId: deQuem }: PedidoDeSuporte) =>
      normalizarTexto([assunto, autorNome, numeroDoPedido(numero), nomeDaEmpresa?.(deQuem)].join(' '))
    // The search and the text go through the same normalisation, so they are compared in the same
    // form. The view is tested first: under 'abertos', a resolved request drops out before its
    // text is built.
    return pedidos.filter(pedido => (MOSTRAM[vista]?.(pedido) ?? true) && texto(pedido).includes(procurado))
  }, [pedidos, vista, busca, nomeDaEmpresa])
  // Looks in `pedidos`, not in `visiveis`: a request resolved while the view is 'abertos' leaves
  // the list but its conversation stays open. It is undefined when the id is not among the
  // requests read, and the right column then says so once loading ends.
  const aberto = pedidos.find(({ id }) => id === abertoId)

  // An empty list has three forms: the skeleton while the first requests load, a notice with the
  // total when the filter hides them all, and `semNenhum` when none came at all.
  const lista = (
    <>
      <div className="flex flex-col gap-2 border-b border-slate-200 p-3">
        <CaixaDeBusca valor={busca} aoMudar={texto => mudar({ busca: texto })} placeholder="Assunto, número ou nome" />
        <Segmentos rotulo="Quais pedidos" valor={vista} opcoes={vistas} aoMudar={setVista} />
        <details>
          <summary className="cursor-pointer text-sm text-slate-600">Resolvidos: {descreverPeriodo(periodo)}</summary>
          <PeriodoRapido className="mt-2" valor={periodo} aoMudar={setPeriodo} />
        </details>
      </div>
      <nav aria-label="Pedidos" className="min-h-0 flex-1 overflow-y-auto">
        {carregando && !pedidos.length && (
          <div className="p-3">
            <Esqueleto linhas={5} altura="h-12" />
          </div>
        )}
        {visiveis.map(pedido => (
          <LinhaDoPedido
            key={pedido.id}
            p={pedido}
            ativo={pedido.id === abertoId}
            mostrarAutor={escopo !== 'meus'}
            empresa={nomeDaEmpresa?.(pedido.orgId)}
            uid={uid ?? ''}
            onClick={() => abrir(pedido.id)}
          />
        ))}
        {!carregando &&
          !visiveis.length &&
          (pedidos.length ? (
            <Vazio
              aoLimpar={busca ? () => mudar({ busca: '' }) : undefined}
              titulo="Nenhum pedido neste filtro"
              dica={`${pluralizar(pedidos.length, 'pedido está', 'pedidos estão')} em "Todos".`}
            />
          ) : (
            semNenhum
          ))}
      </nav>
    </>
  )
  // The `key` remounts the conversation when another request is opened, so files chosen for one
  // reply are not carried into the next.
  return (
    <>
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      <DuasColunas
        lista={lista}
        aberta={abertoId !== ''}
        conversa={
          aberto ? (
            <ConversaDoPedido
              key={aberto.id}
              pedido={aberto}
              empresa={nomeDaEmpresa?.(aberto.orgId)}
              aoVoltar={() => abrir('')}
            />
          ) : (
            <Vazio
              icone={<LifeBuoy />}
              titulo={abertoId && !carregando ? 'Este pedido não está à sua vista' : 'Escolha um pedido'}
              dica={abertoId && !carregando ? 'Se já foi resolvido, escolha um período maior.' : undefined}
            />
          )
        }
      />
    </>
  )
}
