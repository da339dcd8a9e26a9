import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { idDoRecado } from '../../diferencas/recados'
import type { CorpoDaFolha } from '../../folhaFechada'
import { assinaturaDaLinha } from '../planoDoFechamento'

type Fechado = Pick<CorpoDaFolha, 'competencia' | 'empresaId' | 'linhas'>

async function quemJaRecebeuDiferenca(banco: Banco, ambiente: string, competencia: Mes): Promise<Set<string>> {
  const buscar = (colecao: string, ...filtros: Filtro[]) =>
    banco.buscar<{ funcionarioId: string }>(caminhoDaColecao(ambiente, colecao), { filtros })
  const lancadas = await buscar('lancamentos_previa', ['referencia', '==', competencia], ['situacao', '==', 'ativo'])
  const pagasAParte = await buscar('folhas_complementares_linhas', ['competencia', '==', competencia])
  return new Set([...lancadas, ...pagasAParte].map(({ funcionarioId }) => funcionarioId))
}

async function deixarRecados(banco: Banco, ambiente: string, { competencia, empresaId, linhas }: Fechado) {
  const contexto = await lerMesDaFolha(banco, ambiente, { competencia, empresaId, hoje: hoje() })
  const funcionarios = linhas.flatMap(({ funcionarioId }) => contexto.quadro.get(funcionarioId) ?? [])
  const { pessoas } = await calcularMes({ ...contexto, funcionarios })
  const deAgora = new Map(pessoas.map(pessoa => [pessoa.func.id, assinaturaDaLinha(pessoa)]))
  const comDiferenca = await quemJaRecebeuDiferenca(banco, ambiente, competencia)
  const lote = banco.lote()
  for (const linha of linhas) {
    const { funcionarioId } = linha
    if (deAgora.get(funcionarioId) === assinaturaDaLinha(linha) && !comDiferenca.has(funcionarioId)) continue
    const caminho = `${caminhoDaColecao(ambiente, 'recados_do_mes_fechado')}/${idDoRecado(competencia, funcionarioId)}`
    lote.mesclar(caminho, { competencia, funcionarioId, ultimaMudancaEm: agoraEmISO() })
  }
  await banco.escrever(lote)
}

/**
 * Manda ao painel de diferenças quem o gatilho das mudanças não tem como ver: o que se gravou enquanto a conta era
 * feita, quem ficou com a linha antiga e quem já recebeu por fora o que a linha nova traz. O mês já está fechado: uma
 * falha aqui não pode parecer uma recusa.
 */
export const reverDepoisDeFechar = (banco: Banco, ambiente: string, fechado: Fechado): Promise<void> =>
  deixarRecados(banco, ambiente, fechado).catch(erro =>
    console.error(`[folha] não revi ${fechado.competencia} de ${ambiente} depois de fechar`, erro),
  )
