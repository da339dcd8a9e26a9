import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import { gravarComData } from '@/data/servidor/mesa'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import type { Contrato } from '../../tipos'
import { contratoNoMes } from '../contratoNoMes'
import { DO_CONTRATO } from '../previstaComoOContrato'
import { acertarPrevistas } from './acertarPrevistas'
import { lerContratoNaMesa } from './contratoNaMesa'

/** As faturas por emitir e as medições abertas seguem o contrato; as emitidas, e as que alguém já corrigiu, ficam como estão. */
export default gatilho<Contrato & ComPassado>({
  colecao: 'contratos',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && DO_CONTRATO.some(campo => !iguais(antes[campo] ?? null, depois[campo] ?? null)),
  async executar({ ambiente, id, antes, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const contexto = await lerContextoDoFaturamento(banco, ambiente)
    const { clienteId, empresaId, anteriores, diaVencimento, calendarioFaturamento } = antes!
    const { valorMensalCentavos, reajustes } = antes!
    const partes = { clienteId, empresaId, anteriores }
    const era = { valorMensalCentavos, reajustes, diaVencimento, calendarioFaturamento, ...partes }
    await banco.transacao(async t => {
      const mesa = await lerContratoNaMesa(t, raiz, id, [])
      if (!mesa) return
      const { contrato, medicoes, clientes } = mesa
      for (const medicao of medicoes.filter(({ status }) => status === 'Aberta')) {
        const { clienteId } = contratoNoMes(contrato, medicao.competencia)
        if (!clienteId || clienteId === medicao.clienteId) continue
        const clienteNome = clientes.find(um => um.id === clienteId)?.nome ?? ''
        // O link do atesto foi a quem já não a responde.
        const depois = { ...medicao, clienteId, clienteNome, atesto: undefined }
        gravarComData({ t, raiz }, 'medicoes', medicao, depois)
        anotarDaRotina(t, ambiente, {
          acao: 'alteracao',
          colecao: 'medicoes',
          docId: medicao.id,
          antes: medicao,
          depois,
        })
      }
      // O cliente que foi engano não fica entre os que o contrato teve, e a prevista nasceu com o prazo dele.
      const deAntes = clienteId ? await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`) : null
      const prazosDe = deAntes ? [...clientes, deAntes] : clientes
      await acertarPrevistas(t, { ambiente, mesa, contexto, era, em: diaNoFuso(em), clientes: prazosDe })
    })
  },
})
