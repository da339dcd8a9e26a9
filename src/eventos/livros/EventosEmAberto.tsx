/*
 * Shows one line with the event money still open on one side, to receive or to pay, and where to
 * deal with it. The titles come from a hook, are narrowed to the selected company and added up.
 * The oldest unpaid diária then goes into the address, so the linked list reaches back far enough
 * to show it.
 */
import { useHoje } from '@/data/calendario/useHoje'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { enderecoDoFinanceiroDosEventos } from '../financeiro/secoes'
import { useTitulosDosEventos } from './useTitulosDosEventos'

/** O dinheiro dos eventos não está nestas listas: quem não o vê noutro lugar lança-o de novo. */
export function EventosEmAberto({ lado }: { lado: 'receber' | 'pagar' }) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  // "2026-10-01" becomes "2026-10", the month used at both ends of the period.
  const mes = useHoje().slice(0, 7)
  const aReceber = lado === 'receber'
  // With abertos, open titles of other months come too, so the total is not just this month's.
  const { faturas, despesas } = useTitulosDosEventos({ de: mes, ate: mes, abertos: true, soFaturas: aReceber })
  const daEmpresa = ({ empresaId }: { empresaId?: string }) => passaNaEmpresa(empresaId, empresaSelecionada)
  const total = aReceber
    ? somaDe(faturas.filter(daEmpresa), saldoEmAbertoDaFatura)
    : somaDe(despesas.filter(daEmpresa), saldoAPagar)
  // With nothing open the line disappears instead of showing a zero.
  if (!total) return null
  // A lista abre nos últimos dias: a diária esquecida há mais tempo também está nesta soma.
  const [maisAntiga] = despesas.flatMap(um => (saldoAPagar(um) && um.dataCompetencia) || []).sort()
  // The same words serve as a link or, for whoever can't open that page, as plain text.
  const onde = 'Financeiro dos Eventos'
  return (
    <p className="text-sm text-slate-600">
      Eventos: <b className="text-slate-900">{formatarCentavos(total)}</b> {aReceber ? 'a receber' : 'a pagar à equipe'}
      , em{' '}
      {podeAbrir(role, 'eventos-financeiro', permissoes, isSuperAdmin) ? (
        <LinkDeRota to={enderecoDoFinanceiroDosEventos(aReceber ? 'faturas' : 'diarias', maisAntiga)}>
          {onde}
        </LinkDeRota>
      ) : (
        onde
      )}
      .
    </p>
  )
}
