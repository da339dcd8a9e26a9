/*
 * Builds the trigger that rebuilds a person's teams when their face record changes, for whichever
 * face collection it is given.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { BaseDeRostos, BiometriaFacial } from '@/ponto/tipos'
import { postosDaPessoa, refazerEquipe } from './refazerEquipe'

/**
 * An inactive record counts as no face, so editing it while it stays inactive triggers nothing.
 */
const rosto = (registro: BiometriaFacial | null) =>
  registro?.ativo ? [registro.funcionarioId, registro.descriptor ?? null] : null

export const gatilhoDosRostos = (colecao: BaseDeRostos) =>
  gatilho<BiometriaFacial>({
    colecao,
    quando: ({ antes, depois }) => !iguais(rosto(antes), rosto(depois)),
    async executar({ ambiente, antes, depois }, { banco }) {
      const { funcionarioId } = depois ?? antes ?? {}
      if (funcionarioId) await refazerEquipe(banco, ambiente, await postosDaPessoa(banco, ambiente, funcionarioId))
    },
  })
