/*
 * Projects an environment's cash 30 days ahead each morning and e-mails a letter when the lowest
 * balance falls under the reserve saved in the alert. The settings, the means of sending and the
 * grace period are checked first, and only then is the projection loaded and computed.
 * cartaDaReserva turns its result into the text. The day is stored only after a successful send,
 * and the next runs measure the grace period from it.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { diasEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { type AlertasFinanceiroConfig, alertaLigado, DOCUMENTO_DOS_ALERTAS } from '../../alertas/outrosAlertas'
import type { AjustesDoCaixa } from '../ajustesDoCaixa'
import type { CaixaProjetado } from '../montarProjecao'
import { faltaContar } from '../porFaturar'

const DIAS_A_FRENTE = 30

function cartaDaReserva(caixa: CaixaProjetado, reserva: number) {
  const { projecao, deviaTerEntradoCentavos, graves, avisos } = caixa
  const { saldoInicialCentavos, menorSaldoCentavos, menorSaldoEm, diaDoAperto, faltaNoApertoCentavos } = projecao
  // The first day under the reserve, which may come before both the day of the lowest balance and
  // the day the cash turns negative.
  const diaDoFuro = projecao.pontos.find(({ saldoCentavos }) => saldoCentavos < reserva)?.data
  const furo = diaBr(diaDoFuro)
  const [falta, dia] = [formatarCentavos(faltaNoApertoCentavos), diaBr(diaDoAperto)]
  // Zero overdue makes this falsy, and the letter then uses the sentence about the negative day,
  // or drops it when there is no such day.
  const vencido = deviaTerEntradoCentavos && `Sem contar ${formatarCentavos(deviaTerEntradoCentavos)} já vencidos`
  const linhas = [
    `Pela projeção dos próximos ${DIAS_A_FRENTE} dias, o caixa fica abaixo da reserva de ${formatarCentavos(reserva)} em ${furo}.`,
    `Saldo de hoje: ${formatarCentavos(saldoInicialCentavos)}. Menor saldo: ${formatarCentavos(menorSaldoCentavos)}, em ${diaBr(menorSaldoEm)}.`,
    vencido
      ? `${vencido}, ${diaDoAperto ? `faltam ${falta} em ${dia}` : 'que podem não entrar a tempo'}.`
      : diaDoAperto && `Fica NEGATIVO em ${dia}, quando faltam ${falta}.`,
    faltaContar(caixa.mesesDosContratos, diaDoAperto ?? diaDoFuro),
    ...graves,
    `Veja os movimentos${avisos.length ? ` e ${pluralizar(avisos.length, 'ressalva', 'ressalvas')} desta conta` : ''} em Financeiro → Fluxo de caixa.`,
  ]
  return { assunto: `O caixa fica abaixo da reserva em ${furo}`, texto: linhas.filter(Boolean).join('\n\n') }
}

export default rotinaPorAmbiente({
  quando: '0 7 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    // The day comes from the run's own `marcada`, not from the clock, so a run can be made for a
    // chosen date.
    const hoje = diaNoFuso(marcada.toISOString())
    const caminho = `orgs/${ambiente}/financeiro_config/caixa` as const
    const ajustes = await banco.ler<AjustesDoCaixa>(caminho)
    const alerta = ajustes?.alertaCaixa
    if (!ajustes || !alerta?.ativo || !(await temComoEnviar(meios, ambiente))) return
    const alertas = await banco.ler<AlertasFinanceiroConfig>(`orgs/${ambiente}/config/${DOCUMENTO_DOS_ALERTAS}`)
    if (!alertaLigado(alertas, 'reservaDeCaixa')) return
    // With no day count to compare, the distance is infinite and the grace period holds nothing
    // back. With a grace of 3, a notice on the 3rd stops the run of the 5th (2 days) and lets the
    // 6th through (3 days).
    if ((diasEntre(ajustes.ultimoAvisoEm, hoje) ?? Number.POSITIVE_INFINITY) < alerta.carenciaDeDias) return
    const { projecaoDoAmbiente } = await import('./projecaoDoAmbiente')
    const caixa = await projecaoDoAmbiente(banco, ambiente, { de: hoje, ate: somarDias(hoje, DIAS_A_FRENTE) }, ajustes)
    // A balance equal to the reserve is enough: the letter needs at least one centavo less.
    if (caixa.projecao.menorSaldoCentavos >= alerta.saldoMinimoCentavos) return
    const desfecho = await enviarAviso(meios, {
      ambiente,
      aviso: 'financeiro.reserva-de-caixa',
      chave: `reserva/${hoje}`,
      carta: cartaDaReserva(caixa, alerta.saldoMinimoCentavos),
      legado: alerta.emails,
      // O saldo é o de todas as contas: quem só cuida de uma empresa não o vê no sistema.
      podeVer: quem => !limitesDaPessoa('contas_financeiras', quem).length,
    })
    // A blocked send or a lack of addresses ends the run quietly; other failures throw. Neither
    // path reaches the stamp below, so the grace period doesn't start and the next run can try
    // again.
    if (!desfecho.ok && (desfecho.bloqueado || desfecho.motivo === 'sem-email')) return
    if (!desfecho.ok) throw new Error(`O aviso da reserva não saiu: ${desfecho.motivo}.`)
    await banco.atualizar(caminho, { ultimoAvisoEm: hoje })
  },
})
