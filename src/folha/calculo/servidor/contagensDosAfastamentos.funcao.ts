import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import type { Busca } from '@/ponto/frequencia/batidasReunidas'
import { buscasDoPonto, porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type ContagensPorPessoa, contagensDosPeriodos } from '../../contrato/fatosDeAfastamento'
import { buscasDaFolha } from '../registrosDaFolha'

/** Os registros de que a folha do mês conta os afastamentos. */
function buscasDoMes(competencia: Mes) {
  const { zeradas, motivos } = buscasDaFolha(competencia)
  const { ocorrencias, ferias } = buscasDoPonto({ de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) })
  return { zeradas, motivos, ocorrencias, ferias }
}

function buscasDaPessoa(funcionarioId: string): ReturnType<typeof buscasDoMes> {
  const dela = (colecao: string): Busca => ({ colecao, filtros: [['funcionarioId', '==', funcionarioId]] })
  return {
    zeradas: dela('escalas_zeradas'),
    motivos: dela('ocorrencias_detalhe'),
    ocorrencias: dela('ocorrencias_do_ponto'),
    ferias: dela('ferias'),
  }
}

/**
 * De cada afastamento pelo INSS, desde quando correm os dias da empresa, e quantos já se tinham gastado: os da folha de um mês, ou todos
 * os de uma pessoa. Decidem-no os motivos das ausências, que não saem daqui.
 */
export default funcao({
  entrada: z.union([
    z.strictObject({ competencia: z.string().refine(ehMes) }),
    z.strictObject({ funcionarioId: z.string().min(1) }),
  ]),
  quem: ator => leColecaoInteira('escalas_zeradas', ator),
  async executar(pedido, { banco, ator }): Promise<ContagensPorPessoa> {
    const deUmMes = 'competencia' in pedido
    if (!deUmMes) await conferirLimites({ banco, ator }, { pessoa: pedido.funcionarioId })
    const buscas = deUmMes ? buscasDoMes(pedido.competencia) : buscasDaPessoa(pedido.funcionarioId)
    const buscar = <T extends { id: string }>({ colecao, filtros }: Busca, ...mais: Filtro[]) =>
      banco.buscar<T>(caminhoDaColecao(ator.orgId, colecao), { filtros: [...filtros, ...mais] })

    const zeradas = porPessoa(await buscar<EscalaZerada>(buscas.zeradas, ...leituraDe('escalas_zeradas').linhas(ator)))
    const afastadas = [...zeradas].filter(([, periodos]) => periodos.some(({ motivo }) => afastamentoPeloInss(motivo)))
    if (!afastadas.length) return {}
    const delas: Filtro = ['funcionarioId', 'in', afastadas.map(([id]) => id)]
    const [ocorrencias, motivos, ferias] = await Promise.all([
      buscar<Ocorrencia>(buscas.ocorrencias, delas).then(porPessoa),
      buscar<DetalheDaOcorrencia>(buscas.motivos, delas).then(mapaPorId),
      buscar<Ferias>(buscas.ferias, delas).then(porPessoa),
    ])
    return Object.fromEntries(
      afastadas.map(([id, periodos]) => {
        const ausencias = (ocorrencias.get(id) ?? []).map(ausencia => ({ ...motivos.get(ausencia.id), ...ausencia }))
        return [id, contagensDosPeriodos({ ausencias, periodos, ferias: ferias.get(id) })]
      }),
    )
  },
})
