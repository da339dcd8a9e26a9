import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { idDoRecado } from '../recados'
import type { RecadoDoMesFechado } from '../tipos'

type Recado = Required<Pick<RecadoDoMesFechado, 'competencia' | 'funcionarioId' | 'ultimaMudancaEm'>>

/** A hora só anda para a frente: repetido, um disparo não traz de volta quem o DP já reviu. */
export function deixarRecado(banco: Banco, ambiente: string, recado: Recado): Promise<void> {
  const id = idDoRecado(recado.competencia, recado.funcionarioId)
  const caminho = `${caminhoDaColecao(ambiente, 'recados_do_mes_fechado')}/${id}`
  return banco.transacao(async t => {
    const guardado = await t.ler<RecadoDoMesFechado>(caminho)
    if ((guardado?.ultimaMudancaEm ?? '') < recado.ultimaMudancaEm) t.mesclar(caminho, recado)
  })
}
