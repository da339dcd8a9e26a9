/*
 * Mails the reconciliation reminder, at most one letter a day per person, listing the late
 * accounts that person can reach. Each run first settles whether the alert is due, then looks for
 * late accounts by their stamps alone, and loads imported statements and the team only when some
 * account looks late. Lateness is then worked out again for each person, over their own accounts
 * and with the statements taken into account.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { Dia } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { emailValido } from '@/data/texto/email'
import type { Ator } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { lerEquipe } from '../../aprovar/servidor/equipe'
import { alcanca } from '../../aprovar/servidor/fonte'
import { extratosAtrasados, type FrescorDoExtrato } from '../../conciliacao/extratos/frescorDoExtrato'
import type { ExtratoImportado } from '../../conciliacao/tipos'
import type { ContaFinanceira } from '../../contas/tipos'
import {
  type AlertaDeConciliacao,
  ehHoraDoAlerta,
  normalizarAlertaDeConciliacao,
  recebeOAlerta,
} from '../alertaDeConciliacao'
import { buscaDosExtratos } from '../buscaDosExtratos'
import { type AlertasFinanceiroConfig, DOCUMENTO_DOS_ALERTAS } from '../outrosAlertas'

/**
 * Returns null when there is nothing to send: no late account, an invalid address, or a person
 * neither chosen nor reached by escalation.
 */
function cartaPara(pessoa: Ator, atrasadas: readonly FrescorDoExtrato[], alerta: AlertaDeConciliacao) {
  const { escalarParaDonoApos: espera } = alerta
  // Without the test for espera > 0, a wait of 0, which means never, would match any delay. With
  // 3, one account 3 working days late is enough.
  const passouDaEspera = espera > 0 && atrasadas.some(({ diasUteisAtrasados }) => diasUteisAtrasados >= espera)
  const escolhida = recebeOAlerta(pessoa, alerta)
  const para = pessoa.email ?? ''
  if (!atrasadas.length || !emailValido(para) || !(escolhida || (passouDaEspera && pessoa.role === 'Admin')))
    return null
  // A chosen admin gets the ordinary opening even after the wait has passed; the escalation text
  // is for those who receive for that reason alone.
  const paragrafos = [
    escolhida
      ? 'É hora da conferência do dia anterior: importe o extrato do banco e concilie os lançamentos.'
      : `Há conta com ${pluralizar(espera, 'dia útil', 'dias úteis')} ou mais de atraso no extrato: o saldo que o sistema mostra já não é o do banco.`,
    ...atrasadas.map(({ texto }) => texto),
    'Importe em Financeiro → Conciliação bancária. Quem recebe e o horário se configuram em Administração → Alertas do Financeiro.',
  ]
  const assunto = `Conciliação bancária: ${pluralizar(atrasadas.length, 'conta', 'contas')} com extrato atrasado`
  return { para, carta: { assunto, texto: paragrafos.join('\n\n') } }
}

export default rotinaPorAmbiente({
  quando: '*/15 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'contas_financeiras' }],
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    // The day comes from the scheduled moment, in the calendar's time zone, and also feeds the key
    // of the letter.
    const hoje = partesNoFuso(marcada).dataISO
    const config = await banco.ler<AlertasFinanceiroConfig>(`${raiz}/config/${DOCUMENTO_DOS_ALERTAS}`)
    const alerta = normalizarAlertaDeConciliacao(config?.conciliacao)
    if (!ehHoraDoAlerta(alerta, 'email', marcada) || !(await temComoEnviar(meios, ambiente))) return

    const contas = await banco.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`)
    const { feriadosExtras } = (await banco.ler<{ feriadosExtras?: Dia[] }>(`${raiz}/config/dp`)) ?? {}
    const peloCarimbo = extratosAtrasados(contas, hoje, { feriadosExtras })
    // Besides saving the reads below, this keeps buscaDosExtratos from building an "in" filter
    // with an empty list.
    if (!peloCarimbo.length) return
    const filtros = buscaDosExtratos(peloCarimbo)
    const extratos = await banco.buscar<ExtratoImportado>(`${raiz}/extratos_importados`, { filtros })

    // Uma carta para cada um: quem é limitado a uma empresa não fica sabendo das contas das outras.
    for (const pessoa of (await lerEquipe(banco, ambiente, hoje)).pessoas.values()) {
      // Skips whoever lacks read access to the accounts collection, before narrowing it to the
      // accounts within that person's reach.
      if (!leColecaoInteira('contas_financeiras', pessoa)) continue
      const dela = contas.filter(conta => alcanca(pessoa, 'contas_financeiras', conta))
      const lembrete = cartaPara(pessoa, extratosAtrasados(dela, hoje, { feriadosExtras }, extratos), alerta)
      if (!lembrete) continue
      // The condition stays true every 15 minutes until midnight, so the key joins day and uid:
      // the 09:15 run repeats the key of 09:00 and sends nothing new.
      await enviarAviso(meios, {
        ...lembrete,
        ambiente,
        aviso: 'financeiro.conciliacao-atrasada',
        chave: `conciliacao/${hoje}/${pessoa.uid}`,
      })
    }
  },
})
