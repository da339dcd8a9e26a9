import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { continuarPostos } from './continuarPostos'
import { fecharPosto } from './fecharPosto'
import { passarPostos } from './passarPostos'

const DIAS_DA_PRIMEIRA_VEZ = 7

/** O posto que se disse fechar com o contrato fica "Inativo" quando o dia chega. */
async function fecharOsMarcados(banco: Banco, ambiente: string, dia: Dia) {
  const colecao = `orgs/${ambiente}/postos` as const
  for (const { id } of await banco.buscar<Posto>(colecao, { filtros: [['fechaEm', '<=', dia]] }))
    await banco.transacao(async t => {
      const posto = await t.ler<Posto>(`${colecao}/${id}`)
      if (posto?.fechaEm && posto.fechaEm <= dia) fecharPosto(t, { ambiente, posto, dia: posto.fechaEm }, dia)
    })
}

/**
 * O contrato que se disse passar a outro cliente num dia por vir leva os postos quando ele chega, e o que continua outro recebe os
 * dele. Cada passagem faz-se uma vez, por muito que o servidor tenha estado parado: repetida, levaria o que o cliente de antes abriu
 * depois, ou o que alguém devolveu ao contrato de antes.
 */
export default rotinaPorAmbiente({
  quando: '0 0 * * *',
  async executar({ ambiente, marcada, ultimaFeita }, { banco }) {
    const dia = diaNoFuso(marcada)
    const feita = await ultimaFeita()
    const desde = feita ? diaNoFuso(feita) : somarDias(dia, -DIAS_DA_PRIMEIRA_VEZ)
    const contratos = await banco.buscar<Contrato & ComPassado>(`orgs/${ambiente}/contratos`)
    for (const contrato of contratos)
      for (const { campo, ate } of contrato.anteriores ?? [])
        if (campo === 'clienteId' && ate >= desde && ate < dia)
          await banco.transacao(t =>
            passarPostos(t, { ambiente, era: contrato, ate, contrato, dia: somarDias(ate, 1) }),
          )
    await continuarPostos(banco, ambiente, um => um.dia > desde && um.dia <= dia)
    await fecharOsMarcados(banco, ambiente, dia)
  },
})
