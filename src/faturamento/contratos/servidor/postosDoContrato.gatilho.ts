import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import type { Contrato } from '../../tipos'
import { continuarPostos, devolverPostos, manterOsQueContinuam } from './continuarPostos'
import { passarPostos } from './passarPostos'

/** O que diz de quem são os postos, e de quando a quando. */
const DOS_POSTOS = ['clienteId', 'status', 'vigenciaInicio', 'vigenciaFim', 'enderecos'] as const

export default gatilho<Contrato & ComPassado>({
  colecao: 'contratos',
  quando: ({ antes, depois }) =>
    !!depois && DOS_POSTOS.some(campo => !iguais(antes?.[campo] ?? null, depois[campo] ?? null)),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const dia = diaNoFuso(em)
    // Como ficou nesta mudança, e não como está: a que já veio depois passa-os a seguir.
    if (antes?.clienteId && !iguais(antes.clienteId, depois!.clienteId))
      await banco.transacao(t => passarPostos(t, { ambiente, era: antes, ate: dia, contrato: depois!, dia }))
    const jaCitava = new Set(antes?.enderecos?.map(({ postoId }) => postoId))
    await manterOsQueContinuam(banco, ambiente, um => um.contrato.id === id && !jaCitava.has(um.posto.id))
    if (antes) await devolverPostos(banco, ambiente, id, agora => ({ ...agora, contrato: antes }))
    await continuarPostos(banco, ambiente, um => [um.era.id, um.contrato.id].includes(id) && um.dia <= hoje())
  },
})
