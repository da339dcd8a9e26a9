/*
 * Answers, for one month and a group of people, what effect each day of absence has on the vales.
 * It reads everything it needs for the whole group first, then works out each person in memory
 * from those maps. The reply goes from person to day to effect, and the reason for the absence is
 * used on the server without being returned.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato } from '@/convencoes/instrumentos'
import { chaveLigada } from '@/convencoes/regua/chaves'
import { ehMes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import { umId } from '@/data/servidor/umId'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { ausenciasPorDia, MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { camadasDaPessoa } from '../../compraDeBeneficio'
import { efeitoDe, motivoDoVale, tratarAusencia } from '../ausencias'
import { ausenciaDoDia, type EfeitosPorPessoa, PESSOAS_POR_PEDIDO } from '../tratamentoDoDia'

/** Que vales cada dia de ausência ainda dá. O motivo decide, e não sai daqui. */
export default funcao({
  entrada: z.object({
    competencia: z.string().refine(ehMes),
    funcionarioIds: z.array(umId).min(1).max(PESSOAS_POR_PEDIDO),
  }),
  quem: ator => leColecaoInteira('funcionarios', ator),
  async executar({ competencia, funcionarioIds }, { banco, ator }): Promise<EfeitosPorPessoa> {
    // The limits are checked before any data is read, with the requested people counted in.
    await conferirLimites({ banco, ator }, { pessoa: funcionarioIds })
    const raiz = `orgs/${ator.orgId}`
    // A single reference day picks the version of the cargos, postos and instrumentos, so they all
    // describe the same moment.
    const dia = diaDeReferencia(competencia)
    const buscar = <T extends { id: string }>(colecao: string, ...filtros: Filtro[]) =>
      banco.buscar<T>(`${raiz}/${colecao}`, { filtros })
    const delas: Filtro = ['funcionarioId', 'in', funcionarioIds]
    // The search starts before the month because an absence recorded earlier can still cover days
    // inside it.
    const noMes: Filtro[] = [
      ['data', '>=', somarDias(`${competencia}-01`, -MAXIMO_DE_DIAS_DA_AUSENCIA)],
      ['data', '<=', ultimoDiaDoMes(competencia)],
    ]
    // The names on the left follow the order of the reads, so a new read must enter both lists at
    // the same position.
    const [guardados, fichas, escalas, postos, fatos, detalhes] = await Promise.all([
      banco.ler<ParametrosDoDp>(`${raiz}/config/dp`),
      buscar<Funcionario>('funcionarios', [CAMPO_ID, 'in', funcionarioIds]),
      buscar<Lotacao>('escalas', delas).then(porPessoa),
      buscar<Posto>('postos').then(lista => mapaPorId(todosNaData(lista, dia))),
      buscar<Ocorrencia>('ocorrencias', delas, ...noMes).then(porPessoa),
      buscar<DetalheDaOcorrencia>('ocorrencias_detalhe', delas, ...noMes).then(lista => mapaPorId(lista)),
    ])
    // Stored settings replace the defaults field by field at the top level only; with nothing
    // stored, the defaults stand.
    const config = cargosNaData({ ...PARAMETROS_DO_DP_PADRAO, ...guardados }, dia)
    // With the key off for this month, sindicatos and instrumentos are not fetched and the layers
    // receive null.
    const regua = chaveLigada(config, competencia)
      ? {
          sindicatos: await buscar<Sindicato>('sindicatos'),
          instrumentos: todosNaData(await buscar<Instrumento>('instrumentos'), dia),
        }
      : null

    function efeitosDe(guardada: Funcionario) {
      const ficha = noContratoDoMes(guardada, competencia)
      // A person with no lotação in the month, or whose posto is not in the map, goes on with a
      // null posto.
      const posto = postos.get(lotacaoDoMes(escalas.get(ficha.id) ?? [], ficha, competencia)?.postoId ?? '') ?? null
      const camadas = camadasDaPessoa(ficha, config, { competencia, posto, regua })
      // The detail shares its id with the ocorrencia. The ocorrencia is spread last, so its fields
      // win where both have them, and a missing detail adds nothing.
      const ausencias = (fatos.get(ficha.id) ?? []).map(fato => ({ ...detalhes.get(fato.id), ...fato }))
      // The wider search can bring days of the previous month, so only those starting with the
      // competencia stay: 2024-04-30 is dropped for 2024-05.
      const doMes = [...ausenciasPorDia(ausencias)].filter(([dia]) => dia.startsWith(competencia))
      return Object.fromEntries(
        doMes.map(([dia, doDia]) => [dia, efeitoDe(tratarAusencia(camadas, motivoDoVale(ausenciaDoDia(doDia)!)).t)]),
      )
    }
    // Someone without absences gets an empty object, while an id with no ficha found has no entry
    // at all.
    return Object.fromEntries(fichas.map(ficha => [ficha.id, efeitosDe(ficha)]))
  },
})
