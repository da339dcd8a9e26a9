/*
 * Shows the invoices behind one of the money totals, each with its amount and a phrase about its
 * date, then says where those invoices can be opened. The lines arrive already chosen and sorted
 * for the mode, while `valorNoModo` supplies each amount, the same function the totals in
 * `receber` add up. Below the list, each origin present gets either a link to its screen or a
 * sentence saying the user cannot open it, according to the session's permissions.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import type { LinhaAReceber, ModoDoDinheiro, OrigemDaLinha, PeriodoDoBi } from './receber'
import { valorNoModo } from './receber'

/**
 * Keyed by origin, so adding a member to `OrigemDaLinha` fails to compile until it has an entry
 * here. `tela` is both the key looked up in the permission registry and the last part of the
 * route.
 */
const ONDE_FICAM: Record<OrigemDaLinha, { tela: string; quais: string; rotulo: string }> = {
  contrato: { tela: 'faturas', quais: 'de contrato', rotulo: 'contrato' },
  evento: { tela: 'eventos-financeiro', quais: 'das casas de show', rotulo: 'eventos' },
}
/**
 * Fixes the order of the links at the foot, independent of the order of the lines.
 */
const ORIGENS: readonly OrigemDaLinha[] = ['contrato', 'evento']

/**
 * Functions rather than strings because the received title needs the period's label; the other two
 * ignore the period, as open and overdue invoices are not cut by it.
 */
const TITULOS: Record<ModoDoDinheiro, (periodo: PeriodoDoBi) => string> = {
  recebido: ({ rotulo }) => `O que entrou ${rotulo}`,
  vencido: () => 'O que está vencido',
  areceber: () => 'Tudo o que está em aberto',
}

function quando(linha: LinhaAReceber, modo: ModoDoDinheiro, periodo: PeriodoDoBi): string {
  const { dataPagamento, dataVencimento, diasAtraso, pagoCentavos } = linha
  if (modo === 'recebido') {
    // Mentions the full payment when part of it fell outside the period: with 100000 centavos paid
    // and 40000 of them inside, the row shows 40000 and this adds the 100000. If everything fell
    // inside, the result is `false`, which the next line turns into an empty string.
    const aoTodo = valorNoModo(linha, modo, periodo) < pagoCentavos && `, ${formatarCentavos(pagoCentavos)} ao todo`
    // Falls back to the due date when no payment date was recorded, and to a dash when neither
    // gives a text.
    return ` · recebida em ${diaBr(dataPagamento || dataVencimento) || '—'}${aoTodo || ''}`
  }
  // Tested before the due date, so a late invoice says how many days ago it fell due rather than
  // when it falls due.
  if (diasAtraso > 0) return ` · venceu há ${pluralizar(diasAtraso, 'dia', 'dias')}`
  return dataVencimento ? ` · vence ${diaBr(dataVencimento)}` : ' · sem vencimento'
}

function OndeFicam({ origem }: { origem: OrigemDaLinha }) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const { tela, quais } = ONDE_FICAM[origem]
  // A screen absent from the registry is shown by its raw key.
  const nome = telaDoSistema(tela)?.rotulo ?? tela
  if (!podeAbrir(role, tela, permissoes, isSuperAdmin))
    return (
      <p className="text-sm text-slate-600">
        As faturas {quais} ficam em {nome} — tela que o seu usuário não abre.
      </p>
    )
  return (
    <LinkDeRota
      to={`/app/${tela}`}
      className="alvo inline-flex items-center text-sm font-medium text-marca-700 hover:underline"
    >
      abrir em {nome}
    </LinkDeRota>
  )
}

interface Props {
  modo: ModoDoDinheiro
  periodo: PeriodoDoBi
  /** As do modo, já em ordem. */
  linhas: readonly LinhaAReceber[]
  nomeDoCliente: (linha: LinhaAReceber) => string
}

/**
 * Ids are prefixed with the origin in `idDe` because contract and event invoices share this list
 * and could carry the same id. An origin with no line here gets no link, so an empty list ends
 * with the explanatory sentence alone.
 */
export const ListaDoDinheiro = ({ modo, periodo, linhas, nomeDoCliente }: Props) => (
  <SecaoDaPagina>
    <h3 className="mb-2 text-sm font-semibold text-slate-900">{TITULOS[modo](periodo)}</h3>
    {!linhas.length && (
      <p className="text-sm text-slate-600">
        Nenhuma fatura aqui — por isso o valor é {formatarCentavos(0)}.
        {modo === 'recebido' && ' Fatura emitida só entra quando você dá a BAIXA do recebimento na tela de faturas.'}
      </p>
    )}
    <ListaLonga itens={linhas} idDe={({ origem, id }) => `${origem}/${id}`} className="divide-y divide-slate-100">
      {linha => (
        <div className="flex items-baseline justify-between gap-4 py-2 text-sm">
          <span className="min-w-0">
            <span className="block truncate text-slate-900">
              Fatura{linha.numero && ` ${linha.numero}`} · {nomeDoCliente(linha)}
            </span>
            <span className="block text-xs text-slate-600">
              {ONDE_FICAM[linha.origem].rotulo}
              {quando(linha, modo, periodo)}
            </span>
          </span>
          <span className="font-medium whitespace-nowrap tabular-nums">
            {formatarCentavos(valorNoModo(linha, modo, periodo))}
          </span>
        </div>
      )}
    </ListaLonga>
    <div className="mt-2 flex flex-wrap gap-x-4">
      {ORIGENS.filter(origem => linhas.some(linha => linha.origem === origem)).map(origem => (
        <OndeFicam key={origem} origem={origem} />
      ))}
    </div>
  </SecaoDaPagina>
)
