import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import { buscasDasBatidas } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { buscasDaFolha, periodoDoPonto } from '../../calculo/registrosDaFolha'
import { FOLHA_COM_LINHAS, type LeituraDaConta, partesDoIdDaFolha } from '../../folhaFechada'

/** As convenções da biblioteca e a base legal: são da plataforma, e não do ambiente. */
const DA_PLATAFORMA = ['convencoes', 'fiscal_global_valores']

function colecoesDaConta(id: string): Set<string> {
  const { competencia } = partesDoIdDaFolha(id)
  const periodo = periodoDoPonto(competencia, [])
  const buscas = [
    ...Object.values(buscasDaFolha(competencia)),
    ...Object.values(buscasDoPonto(periodo)),
    ...buscasDasBatidas(periodo),
  ]
  const colecoes = new Set(buscas.map(({ colecao }) => colecao))
  // As linhas nunca mudam sem o cabeçalho delas, e as deste fechamento são milhares.
  colecoes.delete(FOLHA_COM_LINHAS.linhas)
  return colecoes
}

/** Antes de ler o que a conta usa. */
export async function comecarALeitura(banco: Banco, ambiente: string): Promise<LeituraDaConta> {
  const [seq, seqDaPlataforma] = await Promise.all(
    [caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), DA_PLATAFORMA[0]!].map(colecao => banco.sequencia(colecao)),
  )
  return { dia: hoje(), seq: seq!, seqDaPlataforma: seqDaPlataforma! }
}

/** De quem são os registros gravados desde a leitura; nulo quando algum é de todos, ou quando não se sabe de quem é. */
export async function quemMudou(
  banco: Banco,
  ambiente: string,
  id: string,
  { dia, seq, seqDaPlataforma }: LeituraDaConta,
): Promise<Set<string> | null> {
  if (dia !== hoje()) return null
  for (const colecao of DA_PLATAFORMA) {
    const mudancas = await banco.mudadosDesde(colecao, seqDaPlataforma)
    if (!mudancas || mudancas.gravados.length || mudancas.apagados.length) return null
  }
  const pessoas = new Set<string>()
  for (const colecao of colecoesDaConta(id)) {
    const mudancas = await banco.mudadosDesde<{ funcionarioId?: string }>(caminhoDaColecao(ambiente, colecao), seq)
    if (!mudancas || mudancas.apagados.length) return null
    for (const registro of mudancas.gravados) {
      if (colecao === FOLHA_COM_LINHAS.colecao && registro.id === id) continue
      const dono = colecao === 'funcionarios' ? registro.id : registro.funcionarioId
      if (!dono) return null
      pessoas.add(dono)
    }
  }
  return pessoas
}
