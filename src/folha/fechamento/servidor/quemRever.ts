import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { partesDoIdDaFolha } from '../../folhaFechada'
import { assinaturaDaLinha } from '../planoDoFechamento'

async function quemJaRecebeuDiferenca(banco: Banco, ambiente: string, competencia: Mes): Promise<Set<string>> {
  const buscar = (colecao: string, ...filtros: Filtro[]) =>
    banco.buscar<{ funcionarioId: string }>(caminhoDaColecao(ambiente, colecao), { filtros })
  const lancadas = await buscar('lancamentos_previa', ['referencia', '==', competencia], ['situacao', '==', 'ativo'])
  const pagasAParte = await buscar('folhas_complementares_linhas', ['competencia', '==', competencia])
  return new Set([...lancadas, ...pagasAParte].map(({ funcionarioId }) => funcionarioId))
}

/** Das linhas recém-fechadas, as que já não são a conta de agora ou cuja diferença já foi paga por fora. */
export async function quemRever(banco: Banco, ambiente: string, id: string, fechou: (pessoa: string) => boolean) {
  const contexto = await lerMesDaFolha(banco, ambiente, { ...partesDoIdDaFolha(id), hoje: hoje() })
  const folha = contexto.fechadasDoMes.find(fechada => fechada.id === id && !fechada.reabertaEm)
  const linhas = folha?.linhas.filter(({ funcionarioId }) => fechou(funcionarioId)) ?? []
  const funcionarios = linhas.flatMap(({ funcionarioId }) => contexto.quadro.get(funcionarioId) ?? [])
  const { pessoas } = await calcularMes({ ...contexto, funcionarios })
  const deAgora = new Map(pessoas.map(pessoa => [pessoa.func.id, assinaturaDaLinha(pessoa)]))
  const comDiferenca = await quemJaRecebeuDiferenca(banco, ambiente, contexto.competencia)
  return linhas
    .filter(
      linha => deAgora.get(linha.funcionarioId) !== assinaturaDaLinha(linha) || comDiferenca.has(linha.funcionarioId),
    )
    .map(({ funcionarioId }) => funcionarioId)
}
