import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { type LeituraDaConta, partesDoIdDaFolha } from '../../folhaFechada'
import { assinaturaDaLinha } from '../planoDoFechamento'
import { quemMudou } from './quemMudou'

async function quemJaRecebeuDiferenca(banco: Banco, ambiente: string, competencia: Mes): Promise<Set<string>> {
  const buscar = (colecao: string, ...filtros: Filtro[]) =>
    banco.buscar<{ funcionarioId: string }>(caminhoDaColecao(ambiente, colecao), { filtros })
  const lancadas = await buscar('lancamentos_previa', ['referencia', '==', competencia], ['situacao', '==', 'ativo'])
  const pagasAParte = await buscar('folhas_complementares_linhas', ['competencia', '==', competencia])
  return new Set([...lancadas, ...pagasAParte].map(({ funcionarioId }) => funcionarioId))
}

/**
 * Das linhas recém-fechadas, as que já não são a conta de agora ou cuja diferença já foi paga por fora. Com a leitura da
 * conta, só se refaz a de quem teve algum registro gravado depois dela.
 */
export async function quemRever(
  banco: Banco,
  ambiente: string,
  id: string,
  fechou: (pessoa: string) => boolean,
  leitura?: LeituraDaConta | null,
) {
  const comDiferenca = await quemJaRecebeuDiferenca(banco, ambiente, partesDoIdDaFolha(id).competencia)
  const mudaram = leitura ? await quemMudou(banco, ambiente, id, leitura) : null
  if (mudaram && !mudaram.size && !comDiferenca.size) return []
  const seRefaz = (pessoa: string) => !mudaram || mudaram.has(pessoa)
  const contexto = await lerMesDaFolha(banco, ambiente, { ...partesDoIdDaFolha(id), hoje: hoje() })
  const folha = contexto.fechadasDoMes.find(fechada => fechada.id === id && !fechada.reabertaEm)
  const linhas = folha?.linhas.filter(({ funcionarioId }) => fechou(funcionarioId)) ?? []
  const funcionarios = linhas.flatMap(({ funcionarioId }) =>
    seRefaz(funcionarioId) ? (contexto.quadro.get(funcionarioId) ?? []) : [],
  )
  const { pessoas } = await calcularMes({ ...contexto, funcionarios })
  const deAgora = new Map(pessoas.map(pessoa => [pessoa.func.id, assinaturaDaLinha(pessoa)]))
  return linhas
    .filter(linha => {
      const { funcionarioId } = linha
      const outraConta = seRefaz(funcionarioId) && deAgora.get(funcionarioId) !== assinaturaDaLinha(linha)
      return outraConta || comDiferenca.has(funcionarioId)
    })
    .map(({ funcionarioId }) => funcionarioId)
}
