/*
 * Counts the vacancies of the day after `marcada` for one environment, sends them as a letter and
 * stores the count. `lerVagas` yields the day, `cartaDasVagas` turns it into subject and text, and
 * what `enviarAviso` returns goes into `guardarVagas` with the same count. The day is then counted
 * and stored a second time, this time without the sending result.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { guardarVagas } from './guardarVagas'
import { lerVagas, type VagasDoDia } from './lerVagas'

function cartaDasVagas({ data, porPosto, totalVagos }: VagasDoDia) {
  const total = totalVagos ? pluralizar(totalVagos, 'vaga aberta', 'vagas abertas') : 'nenhuma vaga aberta'
  const assunto = `Escala de ${diaBr(data)}: ${total}`
  const postos = porPosto.map(({ nome, vagos }) => `${nome} — ${pluralizar(vagos, 'vaga', 'vagas')}`)
  const fecho = totalVagos ? 'Para cobrir, abra a Agenda da Escala.' : 'Todos os postos estão cobertos.'
  // With no posto listed, the join gives '' and `filter(Boolean)` drops it, so the letter has two
  // paragraphs and no blank gap between them.
  return { assunto, texto: [`${assunto}.`, postos.join('\n'), fecho].filter(Boolean).join('\n\n') }
}

export default rotinaPorAmbiente({
  quando: '0 18 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    // The day comes from `marcada` and not from the clock: with `marcada` on 2026-12-28, the count
    // is for 2026-12-29 even if the run starts late. With no day returned, nothing is sent or
    // stored.
    const [vagas] = await lerVagas(banco, ambiente, somarDias(diaNoFuso(marcada), 1))
    if (!vagas) return
    const email = await enviarAviso(meios, {
      ambiente,
      aviso: 'operacoes.vagas-de-amanha',
      chave: `vagas/${vagas.data}`,
      carta: cartaDasVagas(vagas),
    })
    // Must stay between the sending, whose result it stores, and the recount, which corrects a
    // summary that already exists.
    await guardarVagas(banco, ambiente, vagas, email)
    // Antes de haver o que acertar, ninguém contou o que mudou enquanto a carta saía.
    for (const deAgora of await lerVagas(banco, ambiente, vagas.data)) await guardarVagas(banco, ambiente, deAgora)
  },
})
