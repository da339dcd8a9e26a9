import { passaNosFiltros } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { DIAS_DE_AUSENCIAS_NOS_PRAZOS } from '@/afastamentos/ausencias/prazosDosAfastamentos'
import { COLECAO_DECIMOS_FECHADOS, type DecimoFechado } from '@/afastamentos/decimo/decimoFechado'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '@/afastamentos/inss/acompanhamento'
import { COLECAO_RESCISOES, type Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { EscalaZerada, Posto, RiscoDoPosto } from '@/escalas/tipos'
import type { EventoEsocial } from '@/esocial/tipos'
import type { ParametrosDoDp } from '@/folha/parametros'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { apurarPrazos, SITUACOES_PARADAS } from '../prazos/apurarPrazos'
import type { RespostaDosPrazos } from '../prazos/tiposDePrazo'
import type { Empresa, Funcionario } from '../tipos'

/** Os prazos do departamento pessoal no ambiente inteiro, contados a partir de hoje. */
export default funcao({
  entrada: z.object({ orgId: z.string() }),
  // A resposta fala de acidentes e de exames: é de quem lê os motivos das ausências.
  quem: ator => leColecaoInteira('funcionarios', ator) && leColecaoInteira('ocorrencias_detalhe', ator),
  async executar({ orgId }, { ator, banco }): Promise<RespostaDosPrazos> {
    if (orgId !== ator.orgId) throw new ErroDaNuvem('permission-denied', 'Estes prazos são de outro ambiente.')
    const hoje = diaDeHoje()
    const lista = (colecao: string) => `orgs/${orgId}/${colecao}`
    const desde = somarDias(hoje, -DIAS_DE_AUSENCIAS_NOS_PRAZOS)
    const [fichas, ferias, motivos, ausencias, eventosParados, parametros, base, postos, riscos] = await Promise.all([
      banco.buscar<Funcionario>(lista('funcionarios')),
      banco.buscar<Ferias>(lista('ferias')),
      banco.buscar<DetalheDaOcorrencia>(lista('ocorrencias_detalhe'), {
        filtros: [['data', '>=', desde]],
      }),
      banco.buscar<Ocorrencia>(lista('ocorrencias'), {
        filtros: [['data', '>=', desde]],
      }),
      banco.buscar<EventoEsocial>(lista('esocial_eventos'), { filtros: [['situacao', 'in', SITUACOES_PARADAS]] }),
      banco.ler<ParametrosDoDp>(lista('config/dp')),
      baseDoAmbiente(banco, orgId),
      banco.buscar<Posto>(lista('postos'), { filtros: limitesDaPessoa('postos', ator) }),
      banco.buscar<RiscoDoPosto>(lista('postos_risco')),
    ])
    const linhas = limitesDaPessoa('funcionarios', ator)
    const naSuaEmpresa = ({ id, ...dados }: { id: string }) => passaNosFiltros(linhas, { id, dados })
    const [zerados, acompanhamentos] = await Promise.all([
      banco.buscar<EscalaZerada>(lista('escalas_zeradas'), { filtros: [['fimBusca', '>=', desde]] }),
      banco.buscar<AfastamentoInss>(lista(COLECAO_AFASTAMENTOS_INSS)),
    ])
    const detalhes = mapaPorId(motivos)
    return apurarPrazos({
      hoje,
      fichas: fichas.filter(naSuaEmpresa),
      ferias,
      empresas: await banco.buscar<Empresa>(lista('empresas')),
      decimos: await banco.buscar<DecimoFechado>(lista(COLECAO_DECIMOS_FECHADOS), {
        filtros: [['ano', '==', Number(hoje.slice(0, 4))]],
      }),
      rescisoes: await banco.buscar<Rescisao>(lista(COLECAO_RESCISOES), {
        filtros: [['situacao', '==', 'confirmada']],
      }),
      ausencias: ausencias.map(fato => ({ ...detalhes.get(fato.id), ...fato })),
      zerados,
      acompanhamentos,
      eventosParados: eventosParados.filter(naSuaEmpresa),
      postos,
      riscos,
      parametros: parametros ?? {},
      linhasDaBase: base.linhas,
    })
  },
})
