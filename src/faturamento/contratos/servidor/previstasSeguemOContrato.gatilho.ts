import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import { gravarComData } from '@/data/servidor/mesa'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import type { Contrato } from '../../tipos'
import { contratoNoMes } from '../contratoNoMes'
import { DO_CONTRATO, previstaComoOContrato } from '../previstaComoOContrato'
import { lerContratoNaMesa } from './contratoNaMesa'
import { lerOQueANotaRetem } from './oQueANotaRetem'

/** As faturas por emitir e as medições abertas seguem o contrato; as emitidas, e as que alguém já corrigiu, ficam como estão. */
export default gatilho<Contrato & ComPassado>({
  colecao: 'contratos',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && DO_CONTRATO.some(campo => !iguais(antes[campo] ?? null, depois[campo] ?? null)),
  async executar({ ambiente, id, antes, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const contexto = await lerContextoDoFaturamento(banco, ambiente)
    const { clienteId, empresaId, anteriores, diaVencimento, calendarioFaturamento } = antes!
    const { valorMensalCentavos, reajustes, retencoes, fiscal, enderecos } = antes!
    const partes = { clienteId, empresaId, anteriores }
    const valores = { valorMensalCentavos, reajustes, retencoes, fiscal, enderecos }
    const era = { ...partes, ...valores, diaVencimento, calendarioFaturamento }
    await banco.transacao(async t => {
      const mesa = await lerContratoNaMesa(t, raiz, id, [])
      if (!mesa) return
      const { contrato, faturas, travas, medicoes, clientes, calendarioUtil } = mesa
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
      const { reter } = await lerOQueANotaRetem(t, raiz, mesa, contexto)
      for (const fatura of faturas) {
        const mudanca = { contrato, era, em: diaNoFuso(em), reter, clientes: prazosDe, calendarioUtil }
        const campos = previstaComoOContrato(fatura, mudanca, contexto.fonte)
        if (!campos || !podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura }).ok) continue
        const depois = { ...fatura, ...campos }
        gravarComData({ t, raiz }, 'faturas', fatura, depois)
        anotarDaRotina(t, ambiente, { acao: 'alteracao', colecao: 'faturas', docId: fatura.id, antes: fatura, depois })
      }
    })
  },
})
