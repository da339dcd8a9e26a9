import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import type { EscalaZerada } from '@/escalas/tipos'
import type { Buscar } from '@/ponto/frequencia/registrosDoPonto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import {
  buscaDasLinhasDoDecimo,
  buscaDosDecimosDas,
  type CabecalhoDoDecimo,
  type LinhaDoDecimoDaPessoa,
  parcelasJaPagas,
} from '../../decimo/parcelaJaPaga'
import { lerDiasQueFaltou } from '../../lerDiasQueFaltou'
import { periodosAfastada } from '../afastada'
import { MAXIMO_DO_LOTE_DE_FERIAS } from '../planoDeFeriasEmLote'

/**
 * Os dias em que cada pessoa faltou, também os que só a folha descontou, quando está afastada, sem o motivo, e em que dias se paga o 13º
 * dela, sem os valores.
 */
export default funcao({
  entrada: z.object({ pessoas: z.array(z.string().min(1)).min(1).max(MAXIMO_DO_LOTE_DE_FERIAS) }),
  quem: ator => leColecaoInteira('ferias', ator),
  async executar({ pessoas }, { banco, ator }) {
    await conferirLimites({ banco, ator }, { pessoa: pessoas })
    const buscar: Buscar = ({ colecao, filtros }) => banco.buscar(`orgs/${ator.orgId}/${colecao}`, { filtros })
    const respostas = pessoas.map(async id => {
      const daPessoa = { colecao: 'escalas_zeradas', filtros: [['funcionarioId', '==', id] as [string, '==', string]] }
      const [faltas, zeradas, linhas] = await Promise.all([
        lerDiasQueFaltou(buscar, id),
        buscar<EscalaZerada>(daPessoa),
        buscar<LinhaDoDecimoDaPessoa>(buscaDasLinhasDoDecimo(id)),
      ])
      const decimos = await buscar<CabecalhoDoDecimo>(buscaDosDecimosDas(linhas))
      const parcelasDoDecimo = parcelasJaPagas(decimos, linhas, hoje())
      return [id, { faltas, afastada: periodosAfastada(zeradas), parcelasDoDecimo }] as const
    })
    return Object.fromEntries(await Promise.all(respostas))
  },
})
