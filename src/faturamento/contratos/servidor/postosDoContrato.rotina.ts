import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import type { Contrato } from '../../tipos'
import { passarPostos } from './passarPostos'

/** O servidor que esteve parado na virada ainda acha os contratos que passaram nela. */
const DIAS_PARA_TRAS = 7

/** O contrato que se disse passar a outro cliente num dia por vir leva os postos quando ele chega. */
export default rotinaPorAmbiente({
  quando: '0 0 * * *',
  async executar({ ambiente, marcada }, { banco }) {
    const dia = diaNoFuso(marcada)
    const desde = somarDias(dia, -DIAS_PARA_TRAS)
    const contratos = await banco.buscar<Contrato & ComPassado>(`orgs/${ambiente}/contratos`)
    for (const { id: contratoId, anteriores = [] } of contratos) {
      const era = anteriores.findLast(({ campo, ate }) => campo === 'clienteId' && ate < dia && ate >= desde)
      const de = era?.valor
      if (typeof de === 'string' && de) await banco.transacao(t => passarPostos(t, { ambiente, contratoId, de, dia }))
    }
  },
})
