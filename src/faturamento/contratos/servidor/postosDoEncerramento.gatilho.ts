import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { doMaisNovo, type EncerramentoDeContrato, ultimoDiaDeServico } from '../contratoSituacao'
import { postosQueFecham } from '../postosQueFecham'
import { continuarPostos, devolverPostos } from './continuarPostos'
import { fecharPosto, manterPostoAberto } from './fecharPosto'

/** Confirmado o fim de um contrato, fecham os postos que se marcaram; voltando atrás, é como se nunca tivessem fechado. */
export default gatilho<EncerramentoDeContrato>({
  colecao: 'contratos_encerramentos',
  quando: ({ antes, depois }) => !antes && (depois?.tipo === 'concluido' || depois?.tipo === 'revertido'),
  async executar({ ambiente, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { contratoId } = depois!
    await banco.transacao(async t => {
      const encerramentos = await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`)
      const doContrato = doMaisNovo(encerramentos.filter(um => um.contratoId === contratoId))
      // Vale o que se disse por último: entre a confirmação e isto, alguém pode já ter voltado atrás.
      const voltou = doContrato[0]?.tipo === 'revertido'
      const ateAConfirmacao = voltou ? doContrato.slice(1) : doContrato
      const marcados = new Set(ateAConfirmacao[0]?.postosQueFecham)
      const fim = ultimoDiaDeServico(ateAConfirmacao)
      if (!fim || !marcados.size) return
      const dia = somarDias(fim, 1)
      const postos = await t.buscar<Posto>(`${raiz}/postos`)
      // Quem confirmou pode não ver o contrato de outra empresa do grupo que continua o serviço.
      const contratos = await t.buscar<Contrato>(`${raiz}/contratos`)
      const contrato = contratos.find(({ id }) => id === contratoId)
      if (!contrato) return
      if (voltou) {
        const doCliente = (posto: Posto) => naData(posto, fim).clienteId === naData(contrato, fim).clienteId
        for (const posto of postos.filter(doCliente))
          if (marcados.has(posto.id)) manterPostoAberto(t, { ambiente, posto, dia })
        return
      }
      const fecham = postosQueFecham(contrato, dia, { contratos, encerramentos, postos }).postos
      for (const posto of fecham) if (marcados.has(posto.id)) fecharPosto(t, { ambiente, posto, dia }, hoje())
    })
    await devolverPostos(banco, ambiente, contratoId, ({ contrato, encerramentos }) => ({
      contrato,
      encerramentos: encerramentos.filter(({ quando }) => quando < depois!.quando),
    }))
    await continuarPostos(banco, ambiente, ({ era, dia }) => era.id === contratoId && dia <= hoje())
  },
})
