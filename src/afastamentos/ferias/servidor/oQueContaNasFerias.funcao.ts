import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mesesEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { umId } from '@/data/servidor/umId'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { lerContagens } from '@/folha/calculo/servidor/lerContagens'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { mesesSemTrabalho } from '../../decimo/afastadaNoAno'
import {
  buscaDasLinhasDoDecimo,
  buscaDosDecimosDas,
  type CabecalhoDoDecimo,
  type LinhaDoDecimoDaPessoa,
  parcelasJaPagas,
} from '../../decimo/parcelaJaPaga'
import { lerDiasQueFaltou } from '../../lerDiasQueFaltou'
import type { Ferias } from '../../tipos'
import { periodosAfastada } from '../afastada'
import { MAXIMO_DO_LOTE_DE_FERIAS } from '../planoDeFeriasEmLote'
import { contaForaDoAlcance } from './contaForaDoAlcance'

/** Dos que já começaram, os que os afastamentos dela levaram inteiros. */
async function lerMesesSemTrabalho(banco: Banco, ambiente: string, id: string, periodos: readonly EscalaZerada[]) {
  const meses = periodos
    .flatMap(periodo => normalizarPeriodo(periodo) ?? [])
    .flatMap(({ inicio, fim }) => mesesEntre(inicio.slice(0, 7), (fim ?? hoje()).slice(0, 7)))
  if (!meses.length) return []
  const [contagens, ferias] = await Promise.all([
    lerContagens(banco, ambiente, { funcionarioId: id }),
    banco.buscar<Ferias>(`orgs/${ambiente}/ferias`, { filtros: [['funcionarioId', '==', id]] }),
  ])
  const afastamentos = { periodos, ausencias: [], ferias, contagens: contagens[id] }
  return mesesSemTrabalho(afastamentos, [...new Set(meses)].sort())
}

/**
 * De cada pessoa: os dias em que faltou, também os que só a folha descontou; quando está afastada, sem o motivo, e os meses que isso levou
 * inteiros; e em que dias se paga o 13º dela, sem os valores. Das férias de que se vai fazer o recibo, também se ele conta o que quem
 * pergunta não vê.
 */
export default funcao({
  entrada: z.object({
    pessoas: z.array(umId).min(1).max(MAXIMO_DO_LOTE_DE_FERIAS),
    ferias: z.object({ inicio: z.string(), aquisitivoDe: z.string(), aquisitivoAte: z.string() }).optional(),
  }),
  quem: ator => leColecaoInteira('ferias', ator),
  async executar({ pessoas, ferias }, { banco, ator }) {
    await conferirLimites({ banco, ator }, { pessoa: pessoas })
    const ler = leitorDeUmaVez(banco, ator.orgId)
    const respostas = pessoas.map(async id => {
      const dasLinhas = buscaDasLinhasDoDecimo(id)
      const [faltas, zeradas, linhas] = await Promise.all([
        lerDiasQueFaltou(ler, id),
        ler('escalas_zeradas', ['funcionarioId', '==', id]),
        ler<LinhaDoDecimoDaPessoa>(dasLinhas.colecao, ...dasLinhas.filtros),
      ])
      const dosDecimos = buscaDosDecimosDas(linhas)
      const decimos = await ler<CabecalhoDoDecimo>(dosDecimos.colecao, ...dosDecimos.filtros)
      return [
        id,
        {
          faltas,
          afastada: periodosAfastada(zeradas),
          mesesSemTrabalho: await lerMesesSemTrabalho(banco, ator.orgId, id, zeradas),
          parcelasDoDecimo: parcelasJaPagas(decimos, linhas, hoje()),
          foraDoAlcance: !!ferias && (await contaForaDoAlcance({ banco, ator }, id, ferias)),
        },
      ] as const
    })
    return Object.fromEntries(await Promise.all(respostas))
  },
})
