/*
 * Once a day, each company's latest recorded months are worked out again from current data and
 * compared with the snapshot saved when they were recorded. The outcome is a head count and a net
 * amount in centavos, or null, stored in mudouDepois on the month's own record. The recorded
 * figures themselves are left as they were; only that mark is written.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { proximaCompetencia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { soma } from '@/data/empresa/somaDe'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import { lerBaseDoPedido } from '../../pedidos/servidor/lerBaseDoPedido'
import type { CompetenciaApurada } from '../apuracaoDaCompetencia'
import { conferirLotes, idDaVersao } from '../lotes'
import { APURACOES, type ApuracaoBeneficio, LOTES_DAS_APURACOES, type LoteDaApuracao, type Retrato } from '../tipos'
import { apurarOMes } from './apurar'

const MESES_A_REVER = 12

/** De quem a apuração, feita agora, daria outra diferença ou outro desconto, ou já não traria o saldo de um contrato que acabou. */
function mudancaDesde({ pessoas, anterior }: Retrato, apurada: CompetenciaApurada): ApuracaoBeneficio['mudouDepois'] {
  const mudaram = new Set<string>()
  let centavos = 0
  if (anterior)
    for (const [id, { contas }] of Object.entries(pessoas)) {
      // Zero and absent balances both drop out here, so a person with nothing carried over is
      // skipped before the contract check.
      const trazidos = Object.values(contas).flatMap(({ saldoAnteriorCentavos }) => saldoAnteriorCentavos || [])
      if (!trazidos.length || apurada.mesmoContrato(id, anterior.competencia)) continue
      mudaram.add(id)
      // Subtracted because the carried balance would no longer be brought in: -80,00 carried from
      // an ended contract shows as a change of +80,00.
      centavos -= soma(trazidos)
    }
  for (const { funcionarioId, contas } of apurada.pessoas) {
    const eram = pessoas[funcionarioId]?.contas
    for (const [chave, { diferencaCentavos, descontoDiferencaCentavos = 0 }] of Object.entries(contas)) {
      // An account the snapshot lacks counts as zero, so its whole difference is new. Recorded
      // -50,00 and now 0 gives +50,00.
      const aMais = diferencaCentavos - (eram?.[chave]?.diferencaCentavos ?? 0)
      // A changed discount marks the person even when the difference is the same, so the result
      // can name people with 0 centavos. The set counts someone once however many accounts moved.
      if (aMais || descontoDiferencaCentavos !== (eram?.[chave]?.descontoDiferencaCentavos ?? 0))
        mudaram.add(funcionarioId)
      centavos += aMais
    }
  }
  return mudaram.size ? { pessoas: mudaram.size, centavos } : null
}

async function rever(banco: Banco, ambiente: string, apuracao: ApuracaoBeneficio, base: BaseDoPedido) {
  const { id, competencia, empresaId, gravacao } = apuracao
  const lotes = await banco.buscar<LoteDaApuracao>(caminhoDaColecao(ambiente, LOTES_DAS_APURACOES), {
    filtros: [['versaoId', '==', idDaVersao(apuracao)]],
  })
  // Without a snapshot there is nothing to compare, and any earlier mark stays.
  const { apuracao: retrato } = conferirLotes(apuracao, lotes)
  if (!retrato) return
  const pedidos = await pedidosDoAmbiente(banco, ambiente).pedidos([
    ['empresaId', '==', empresaId],
    ['competencia', '>=', competencia],
    ['competencia', '<=', proximaCompetencia(competencia)],
  ])
  const apurada = await apurarOMes(banco, ambiente, { competencia, empresaId, pedidos, base, semPressa: true })
  if (apurada.previsto.semLinhas.length) return

  const mudouDepois = mudancaDesde(retrato, apurada)
  const caminho = `${caminhoDaColecao(ambiente, APURACOES)}/${id}`
  await banco.transacao(async t => {
    const atual = await t.ler<ApuracaoBeneficio>(caminho)
    // The month may have been recorded again during the calculation; a different gravacao means
    // this result compares against an old snapshot, so it is dropped. An absent mark equals null,
    // which avoids a pointless write.
    if (atual?.gravacao !== gravacao || iguais(atual.mudouDepois ?? null, mudouDepois)) return
    t.atualizar(caminho, { mudouDepois } satisfies PartesDe<typeof APURACOES>)
  })
}

/** O ponto, a ausência e o acordo que chegam depois de apurado o mês mudam-no: quem o apurou precisa de o saber. */
export default rotinaPorAmbiente({
  quando: '50 4 * * *',
  async executar({ ambiente }, { banco }) {
    const todas = await banco.buscar<ApuracaoBeneficio>(caminhoDaColecao(ambiente, APURACOES), {
      ordem: [['competencia', 'desc']],
    })
    // The slice keeps the newest records only because the query sorts by month descending.
    const recentes = [...agruparPor(todas, ({ empresaId }) => empresaId).values()].flatMap(dela =>
      dela.slice(0, MESES_A_REVER),
    )
    // Regrouping by month lets companies share one reading of the base.
    for (const [mes, apuracoes] of agruparPor(recentes, ({ competencia }) => competencia)) {
      const base = await lerBaseDoPedido(banco, ambiente, mes)
      for (const apuracao of apuracoes) await rever(banco, ambiente, apuracao, base)
    }
  },
})
