import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { cargosNaData } from '@/convencoes/cargos/passadoDosCargos'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { somarDias } from '@/data/calendario/dias'
import { hoje, paraISO } from '@/data/calendario/fuso'
import { fatiar } from '@/data/empresa/fatiar'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import { mudarComData } from '@/data/servidor/mesa'
import { emFatias } from '@/data/trabalho/emFatias'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { fichaNaData } from '@/folha/contrato/vigenciaContratual'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import { lerDiarias, lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { lerRegistrosDoDecimo } from '../../decimo/servidor/lerDecimo'
import type { Ferias } from '../../tipos'
import { mediaDasFerias, periodoDaMedia } from '../mediaDasFerias'

/** Uma batida que o telefone guardou, ou que o DP corrigiu, aparece em dias ou semanas. */
const DIAS_A_REVER = 60
const PESSOAS_POR_LEITURA = 50
const FIM_DA_NOITE = '10:00'

type Registros = Awaited<ReturnType<typeof lerRegistrosDoDecimo>>

/** A média com o ponto de agora; nula, se não há mais horas do que as que se pagaram. */
async function mediaComMaisHoras(banco: Banco, ambiente: string, ferias: Ferias, registros: Registros) {
  const { funcionarioId, inicio, valores } = ferias
  const ficha = registros.funcionarios.find(({ id }) => id === funcionarioId)
  const periodo = periodoDaMedia(ferias)
  if (!ficha || !periodo || !valores) return null
  const noInicio = <L extends readonly object[]>(lista: L): L => todosNaData(lista, inicio)
  const config = cargosNaData({ ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }, inicio)
  const lotacoes = registros.escalas.filter(escala => escala.funcionarioId === funcionarioId)
  const aoSair = lotacaoNoPeriodo(lotacoes, ficha, { de: inicio, ate: inicio })
  const adicionais = adicionaisPelaRegua({
    regua: { sindicatos: registros.sindicatos, instrumentos: noInicio(registros.instrumentos) },
    config,
    convencoes: registros.biblioteca,
    competencia: inicio.slice(0, 7),
    postosById: mapaPorId(noInicio(registros.postos)),
    base: baseDosAdicionais(config),
  })?.(fichaNaData(ficha, inicio), aoSair?.postoId, aoSair && jornadaNaData(aoSair, inicio).tipoJornada)
  const [{ pontos }, diarias] = await Promise.all([
    lerRegistrosDoPonto(banco, ambiente, periodo, funcionarioId),
    lerDiarias(banco, ambiente, periodo, funcionarioId),
  ])
  // As férias podem sair de um aquisitivo que ainda corre: o que se trabalha depois de as pagar não é delas.
  const ateSePagar = paraISO(`${valores.calculadoEm ?? ferias.pagoEm ?? inicio}T${FIM_DA_NOITE}`)
  const { centavos, minutos } = mediaDasFerias({
    ferias,
    ficha,
    parametros: config,
    remuneracaoBaseCentavos: valores.remuneracaoBaseCentavos,
    trabalho: {
      batidas: (pontos.get(funcionarioId) ?? []).filter(({ data }) => data < ateSePagar),
      lotacoes,
      diarias: diarias.get(funcionarioId) ?? [],
      adicionais,
    },
  })
  return minutos > valores.minutosDaMedia! && centavos > valores.mediaVariaveisCentavos ? centavos : null
}

async function rever(banco: Banco, ambiente: string, ferias: Ferias, registros: Registros): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const mediaDepoisCentavos = await mediaComMaisHoras(banco, ambiente, ferias, registros)
  await banco.transacao(async t => {
    const atual = await t.ler<Ferias>(`${raiz}/ferias/${ferias.id}`)
    const { valores } = atual ?? {}
    if (atual?.status !== 'Paga' || !valores || (valores.mediaDepoisCentavos ?? null) === mediaDepoisCentavos) return
    mudarComData({ t, raiz }, 'ferias', atual, { valores: { ...valores, mediaDepoisCentavos } })
  })
}

/** As horas que chegam depois de pagas as férias mudam a média delas: anotada no recibo, a folha do mês paga a diferença. */
export default rotinaPorAmbiente({
  quando: '10 5 * * *',
  async executar({ ambiente }, { banco }) {
    const recentes = await banco.buscar<Ferias>(`orgs/${ambiente}/ferias`, {
      filtros: [['inicio', '>=', somarDias(hoje(), -DIAS_A_REVER)]],
    })
    // Os recibos mais antigos não dizem de que horas saiu a média.
    const pagas = recentes.filter(({ status, valores }) => status === 'Paga' && valores?.minutosDaMedia !== undefined)
    for (const parte of fatiar(pagas, PESSOAS_POR_LEITURA)) {
      const pessoas = [...new Set(parte.map(({ funcionarioId }) => funcionarioId))]
      const registros = await lerRegistrosDoDecimo(banco, ambiente, Number(hoje().slice(0, 4)), pessoas)
      await emFatias(parte, ferias => rever(banco, ambiente, ferias, registros), { semPressa: true })
    }
  },
})
