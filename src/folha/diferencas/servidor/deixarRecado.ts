import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { idDoRecado } from '../recados'
import type { RecadoDoMesFechado } from '../tipos'

type Recado = Required<Pick<RecadoDoMesFechado, 'competencia' | 'funcionarioId' | 'ultimaMudancaEm'>>

const caminhoDoRecado = (
  ambiente: string,
  { competencia, funcionarioId }: Pick<Recado, 'competencia' | 'funcionarioId'>,
) => `${caminhoDaColecao(ambiente, 'recados_do_mes_fechado')}/${idDoRecado(competencia, funcionarioId)}`

/** Um acerto cala o recado que havia: o que ele não leva continua por lembrar. */
export function lembrarDoQueFicou(
  t: Transacao,
  ambiente: string,
  { acertadoEm, ...quem }: Pick<Recado, 'competencia' | 'funcionarioId'> & { acertadoEm: string },
): void {
  const ultimaMudancaEm = new Date(Date.parse(acertadoEm) + 1).toISOString()
  t.mesclar(caminhoDoRecado(ambiente, quem), { ...quem, ultimaMudancaEm })
}

/** A hora só anda para a frente: repetido, um disparo não traz de volta quem o DP já reviu. */
export function deixarRecado(banco: Banco, ambiente: string, recado: Recado): Promise<void> {
  const caminho = caminhoDoRecado(ambiente, recado)
  return banco.transacao(async t => {
    const guardado = await t.ler<RecadoDoMesFechado>(caminho)
    if ((guardado?.ultimaMudancaEm ?? '') < recado.ultimaMudancaEm) t.mesclar(caminho, recado)
  })
}
