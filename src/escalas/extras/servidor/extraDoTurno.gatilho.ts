import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { fimDoTurno } from '../../agenda/turno'
import type { Turno } from '../../tipos'
import { podeSerDiaria, valeUmaDiaria } from '../extraDoTurno'
import { acertarExtra, acertarExtrasDe } from './acertarExtra'

/** Pelo telefone: a central não confirma turnos, marca presenças. */
const confirmou = (turno: Turno | null): boolean => turno?.estado === 'confirmado'

export default gatilho<Turno>({
  colecao: 'turnos',
  // A do que já estava recusado pode ter ido para pagamento antes disso.
  quando: ({ antes, depois }) => podeSerDiaria(antes) || podeSerDiaria(depois) || antes?.estado === 'recusado',
  async executar({ ambiente, id, em, antes, depois }, { banco }) {
    // O que já diz se chegou tarde veio de outra ficha da pessoa, com a resposta que ela lá tinha dado.
    const porJulgar = depois?.confirmadoTarde === undefined
    if (confirmou(depois) && !confirmou(antes) && porJulgar && +em > fimDoTurno(depois!))
      await banco.transacao(async t => {
        const caminho = `orgs/${ambiente}/turnos/${id}` as const
        if (confirmou(await t.ler(caminho))) t.atualizar(caminho, { confirmadoTarde: true })
      })
    await acertarExtra(banco, ambiente, id, em)
    // As dos outros postos, nesse dia, podem ser as do mesmo trabalho.
    if (antes && depois && valeUmaDiaria(antes) === valeUmaDiaria(depois)) return
    const { funcionarioId, data } = (antes ?? depois)!
    await acertarExtrasDe(banco, ambiente, { funcionarioId }, { de: data, ate: data }, em)
  },
})
