import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje, paraISO } from '@/data/calendario/fuso'
import { fatiar } from '@/data/empresa/fatiar'
import { mudarComData } from '@/data/servidor/mesa'
import { emFatias } from '@/data/trabalho/emFatias'
import type { ContratoDosPostos } from '@/escalas/jornada/horarioDoPosto'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { lerDiarias, lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { Ferias } from '../../tipos'
import { mediaDasFerias, periodoDaMedia } from '../mediaDasFerias'

/** Uma batida que o telefone guardou, ou que o DP corrigiu, aparece em dias ou semanas. */
const DIAS_A_REVER = 60
const PESSOAS_POR_LEITURA = 50
const FIM_DA_NOITE = '10:00'

interface DeAlgumas {
  fichas: readonly Funcionario[]
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  contratos: readonly ContratoDosPostos[]
  lancamentos: readonly LancamentoDaPrevia[]
}

/** A média com o ponto de agora e as regras de quando se pagou; nula, se não há mais horas do que as que se pagaram. */
async function mediaComMaisHoras(banco: Banco, ambiente: string, ferias: Ferias, delas: DeAlgumas) {
  const { fichas, lotacoes, postos, contratos, lancamentos } = delas
  const { funcionarioId, inicio, valores } = ferias
  const ficha = fichas.find(({ id }) => id === funcionarioId)
  const periodo = periodoDaMedia(ferias)
  // Das que já corriam quando a pessoa veio para cá, a média saiu das horas que estavam no outro sistema.
  if (!ficha || !periodo || !valores || inicio < (pontoDesdeDaPessoa(ficha) ?? '')) return null
  const [{ pontos }, diarias] = await Promise.all([
    lerRegistrosDoPonto(banco, ambiente, periodo, funcionarioId),
    lerDiarias(banco, ambiente, periodo, funcionarioId),
  ])
  // As férias podem sair de um aquisitivo que ainda corre: o que se trabalha depois de as pagar não é delas.
  const pagasEm = valores.calculadoEm ?? ferias.pagoEm ?? inicio
  const ateSePagar = paraISO(`${pagasEm}T${FIM_DA_NOITE}`)
  const { centavos, minutos } = mediaDasFerias({
    ferias,
    ficha,
    parametros: {},
    remuneracaoBaseCentavos: valores.remuneracaoBaseCentavos,
    trabalho: {
      batidas: (pontos.get(funcionarioId) ?? []).filter(({ data }) => data < ateSePagar),
      lotacoes: lotacoes.filter(lotacao => lotacao.funcionarioId === funcionarioId),
      postos,
      contratos,
      diarias: diarias.get(funcionarioId) ?? [],
      adicionais: valores.regrasDaMedia,
      semTrabalho: valores.mesesForaDaMedia,
      lancamentos: lancamentos.filter(
        um => um.funcionarioId === funcionarioId && um.competencia <= pagasEm.slice(0, 7),
      ),
    },
  })
  return minutos > valores.minutosDaMedia! && centavos > valores.mediaVariaveisCentavos ? centavos : null
}

async function rever(banco: Banco, ambiente: string, ferias: Ferias, delas: DeAlgumas): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const mediaDepoisCentavos = await mediaComMaisHoras(banco, ambiente, ferias, delas)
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
    // Os recibos mais antigos não dizem de que horas saiu a média, nem com que regras.
    const pagas = recentes.filter(({ status, valores }) => status === 'Paga' && valores?.regrasDaMedia)
    if (!pagas.length) return
    const [postos, contratos] = await Promise.all([
      banco.buscar<Posto>(`orgs/${ambiente}/postos`),
      banco.buscar<ContratoDosPostos>(`orgs/${ambiente}/contratos`),
    ])
    for (const parte of fatiar(pagas, PESSOAS_POR_LEITURA)) {
      const pessoas = [...new Set(parte.map(({ funcionarioId }) => funcionarioId))]
      const delas: Filtro[] = [['funcionarioId', 'in', pessoas]]
      const [fichas, lotacoes, lancamentos] = await Promise.all([
        banco.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, { filtros: [[CAMPO_ID, 'in', pessoas]] }),
        banco.buscar<Lotacao>(`orgs/${ambiente}/escalas`, { filtros: delas }),
        banco.buscar<LancamentoDaPrevia>(`orgs/${ambiente}/lancamentos_previa`, { filtros: delas }),
      ])
      const deAlgumas = { fichas, lotacoes, postos, contratos, lancamentos }
      await emFatias(parte, ferias => rever(banco, ambiente, ferias, deAlgumas), { semPressa: true })
    }
  },
})
