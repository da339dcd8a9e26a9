import { iguais } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, type EscritaDeDespesa, idSemComplemento, valorEstaPreso } from '@/data/lancamentos/despesa'
import { type LinhaDaPonte, ponteDaFolha } from '@/folha/contas/ponteDaFolha'
import { FOLHA_COM_LINHAS, idDaFolhaFechada } from '@/folha/folhaFechada'

const QUEM_E_A_LINHA = ['categoriaId', 'postoId', 'empresaId', 'competenciaFolha'] as const

/** Sem fornecedor, boleto nem rateio: os campos que uma linha da folha não tem, esta também não pode trazer. */
const ehALinha = (linha: LinhaDaPonte, dia: Dia, campos: EscritaDeDespesa['campos']): boolean =>
  Object.keys(campos).every(campo => campo in linha) &&
  campos.dataCompetencia === dia &&
  QUEM_E_A_LINHA.every(campo => iguais(linha[campo] ?? null, campos[campo] ?? null))

/**
 * Uma linha da folha não precisa do direito de inserir: só nasce a que está num fechamento, ou o complemento dela, e todas juntas não passam
 * do que ele dá. Ao que já se lançou num mês fechado, o complemento junta-se no primeiro aberto. O vale que um pedido de compra pagou só a
 * faz menor.
 */
export async function temFolhaInventada(
  t: Transacao,
  ambiente: string,
  criadas: readonly EscritaDeDespesa[],
): Promise<boolean> {
  const porFolha = agruparPor(criadas, ({ campos }) =>
    idDaFolhaFechada(campos.competenciaFolha ?? '', campos.empresaId),
  )
  const dp = porFolha.size ? await t.ler<{ fechadoAte?: string }>(`orgs/${ambiente}/config/dp`) : null
  for (const [folhaId, novas] of porFolha) {
    const fechada = folhaId ? await lerComLinhas(t, ambiente, FOLHA_COM_LINHAS, folhaId) : null
    if (!fechada || fechada.reabertaEm) return true
    const linhas = mapaPorId(ponteDaFolha({ fechada }).despesas)
    const guardadas = await t.buscar<Despesa>(`orgs/${ambiente}/despesas`, {
      filtros: [['competenciaFolha', '==', fechada.competencia]],
    })
    const contam = guardadas.filter(conta => conta.status !== 'Cancelada' || valorEstaPreso(conta))
    const jaLancadas = agruparPor(contam, ({ id }) => idSemComplemento(id))
    for (const [id, partes] of agruparPor(novas, uma => idSemComplemento(uma.id))) {
      const linha = linhas.get(id)
      if (!linha) return true
      const dia = jaLancadas.has(id) ? diaEmMesAberto(linha.dataCompetencia, dp?.fechadoAte) : linha.dataCompetencia
      if (!partes.every(({ campos }) => ehALinha(linha, dia, campos))) return true
      const total = somaDe(
        [...(jaLancadas.get(id) ?? []), ...partes.map(({ campos }) => campos)],
        ({ valorCentavos }) => valorCentavos ?? 0,
      )
      if (total > linha.valorCentavos) return true
    }
  }
  return false
}
