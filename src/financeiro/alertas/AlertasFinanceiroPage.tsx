/*
 * Puts together the settings page for the finance alerts: the daily reconciliation reminder, the
 * accounts it would chase today and the table of other alerts. The saved settings and the list of
 * late statements come from two separate hooks, and only the first one drives the loading and
 * error states. The signed-in user's rights decide which parts can be edited; the page shows the
 * same sections either way.
 */
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lancaDespesas } from '../direitos'
import { ajustaOCaixa } from '../projecao/regraDeGravacao'
import { ContasAtrasadas } from './ContasAtrasadas'
import { FormularioDoLembrete } from './FormularioDoLembrete'
import { TabelaDosOutrosAlertas } from './TabelaDosOutrosAlertas'
import { useAlertasFinanceiros } from './useAlertasFinanceiros'
import { useExtratosAtrasados } from './useExtratosAtrasados'

/**
 * The form and the tables are mounted only once the settings have arrived without error, so the
 * form starts from the saved reminder and not from a value that is still loading.
 */
export function AlertasFinanceiroPage() {
  const { ator } = useAuth()
  // `conciliacao` feeds the reminder form, while `config` goes to the table of other alerts.
  const { config, conciliacao, carregando, erro } = useAlertasFinanceiros()
  // A missing list and an empty one mean different things below: with no list the whole section
  // stays out, while an empty list shows the sentence saying the statements are up to date.
  const atrasadas = useExtratosAtrasados()
  // Without a user this is false, so the form opens locked. The right to edit the reminder is
  // `lancaDespesas`; the other alerts ask for `ajustaOCaixa` instead, so someone may be able to
  // change one part of the page and not the other.
  const edita = !!ator && lancaDespesas(ator)
  return (
    <Pagina>
      <TituloDaPagina titulo="Alertas do Financeiro" subtitulo="Quem é avisado, quando e por onde." />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os alertas')} />}
      {carregando && <Esqueleto linhas={8} altura="h-10" />}
      {!carregando && !erro && (
        <>
          <FormularioDoLembrete salvo={conciliacao} edita={edita} />
          {atrasadas && (
            <SecaoDaPagina>
              <CartaoTitulo>O que o lembrete cobraria hoje</CartaoTitulo>
              <ContasAtrasadas lista={atrasadas} />
              {!atrasadas.length && <p className="text-sm text-slate-600">Nada: os extratos estão em dia.</p>}
            </SecaoDaPagina>
          )}
          <section>
            <CartaoTitulo>Outros alertas</CartaoTitulo>
            <TabelaDosOutrosAlertas config={config} edita={!!ator && ajustaOCaixa(ator)} />
          </section>
        </>
      )}
    </Pagina>
  )
}
