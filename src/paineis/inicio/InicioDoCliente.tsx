/*
 * Shows a client its open invoices, pending tickets and audit quality. InicioDoCliente reads three
 * collections filtered by the client id plus the visible posts, and hands all of it to
 * resumoDoCliente. The resulting summary feeds both Numeros and UltimasAuditorias. Nothing from
 * the summary is drawn until the reads have finished without error and a client is known.
 */
import { onde } from '@nuvem/cliente/banco'
import { Headset, ReceiptText, ShieldCheck } from 'lucide-react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CartaoDeNumero } from '@/data/ui/graficos/cartoes'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { statusEmAberto } from '@/faturamento/fatura/janelaDasFaturas'
import { EscolhaOCliente } from '@/portal/cliente/EscolhaOCliente'
import { useAuth } from '@/sessao/contexto'
import { SEM_VINCULO } from '@/sessao/permissoes/dados'
import { resumoDoCliente } from './resumoDoCliente'

const ULTIMAS = 5

const BOM = 'text-emerald-700'
const ATENCAO = 'text-amber-800'
/**
 * Shared by the quality figure and the audit badges, so both turn from good to attention at the
 * same score.
 */
const ehBoa = (nota: number) => tomDoPercentual(nota) === 'bom'

type Resumo = ReturnType<typeof resumoDoCliente>

/**
 * A null qualidade means there is no score and shows a grey dash, while a score of 0 is a real
 * result and shows "0%". Zero open invoices is coloured as good news, which is why this must not
 * be drawn for an unknown client.
 */
const Numeros = ({ faturasEmAberto, chamadosPendentes, qualidade, auditorias }: Resumo) => (
  <div className="grid gap-4 sm:grid-cols-3">
    <CartaoDeNumero
      title="Faturas em Aberto"
      icon={<ReceiptText />}
      value={faturasEmAberto}
      valueColor={faturasEmAberto ? ATENCAO : BOM}
      para="/app/portal-financeiro"
    />
    <CartaoDeNumero title="Chamados Pendentes" icon={<Headset />} value={chamadosPendentes} para="/app/chamados" />
    <CartaoDeNumero
      title="Nível de Qualidade (SLA)"
      icon={<ShieldCheck />}
      value={qualidade === null ? '—' : `${qualidade}%`}
      valueColor={qualidade === null ? 'text-slate-500' : ehBoa(qualidade) ? BOM : ATENCAO}
      apoio={
        auditorias.length
          ? `média de todas as ${auditorias.length} auditorias, de qualquer data`
          : 'nenhuma auditoria ainda'
      }
    />
  </div>
)

/**
 * Takes the first five in the order the summary delivers them; there is no sorting here.
 */
const UltimasAuditorias = ({ auditorias }: Pick<Resumo, 'auditorias'>) => (
  <Cartao>
    <CartaoTitulo>Últimas Auditorias</CartaoTitulo>
    {auditorias.length ? (
      <ul className="divide-y divide-slate-200 text-sm">
        {auditorias.slice(0, ULTIMAS).map(({ id, posto, nota }) => (
          <li key={id} className="flex items-center justify-between gap-3 py-2">
            <span className="min-w-0 truncate">{posto}</span>
            <span className="shrink-0">
              <Selo tom={ehBoa(nota) ? 'ok' : 'atencao'}>{nota}% conformidade</Selo>
            </span>
          </li>
        ))}
      </ul>
    ) : (
      <p className="text-sm text-slate-600">Nenhuma auditoria registrada ainda.</p>
    )}
  </Cartao>
)

export function InicioDoCliente() {
  // The || also replaces an empty clienteId, so the queries below always have a value to compare
  // with.
  const clienteId = useAuth().profile?.clienteId || SEM_VINCULO
  const doCliente = onde('clienteId', '==', clienteId)
  // Open invoices are selected in the query itself, so settled ones never reach the summary.
  // Tickets and audits come without a status filter.
  const faturas = useCollection('faturas', doCliente, onde('status', 'in', [...statusEmAberto]))
  const chamados = useCollection('chamados', doCliente)
  const auditorias = useCollection('auditorias', doCliente)
  const postos = usePostosVisiveis()
  // The posts hook is not a collection read, so its two flags are passed in the same shape and
  // join the others in one loading and error pair.
  const { carregando, erro } = estadoDasLeituras(faturas, chamados, auditorias, {
    carregando: postos.carregando,
    erro: postos.erro,
  })
  // Runs on every render, even while the reads are incomplete; the conditions in the JSX keep such
  // a partial summary off the screen.
  const resumo = resumoDoCliente({
    clienteId,
    postos: postos.data,
    faturas: faturas.data,
    chamados: chamados.data,
    auditorias: auditorias.data,
  })
  // Zero faturas de cliente nenhum não são boas notícias.
  const semCliente = clienteId === SEM_VINCULO
  return (
    <Pagina>
      <TituloDaPagina titulo="Portal do Cliente" subtitulo="Acompanhe qualidade e indicadores em tempo real." />
      {semCliente && <EscolhaOCliente />}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {carregando && <Esqueleto linhas={4} altura="h-10" />}
      {!semCliente && !erro && !carregando && (
        <>
          <Numeros {...resumo} />
          <UltimasAuditorias auditorias={resumo.auditorias} />
        </>
      )}
    </Pagina>
  )
}
