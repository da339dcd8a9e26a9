import { isDeepStrictEqual } from 'node:util'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje, paraISO } from '@/data/calendario/fuso'
import type { Ponto } from '@/ponto/tipos'
import { ANTES_DA_ENTRADA_MS, DEPOIS_DA_ENTRADA_MS, entradaDoTurno } from '../../agenda/entradaDoTurno'
import { inicioDoTurno } from '../../agenda/turno'
import type { Extra, Lotacao, Posto, Turno, ValorDoExtraNaTabela } from '../../tipos'
import { SITUACOES_PENDENTES } from '../extra'
import { extraDoTurno } from '../extraDoTurno'

/** A agenda já não mostra o turno de quem saiu: ninguém o tiraria dali. Quem, mesmo assim, veio trabalhar, recebe. */
async function saiuAntesDo(turno: Turno, pessoa: Funcionario | null, banco: Banco, raiz: string): Promise<boolean> {
  const saida = pessoa && dataDaSaida(pessoa)
  if (!saida || saida >= turno.data || turno.presencaManual || turno.coberturaDoRelogio) return false
  const inicio = inicioDoTurno(turno)
  if (inicio === null) return true
  const batidas = await banco.buscar<Ponto>(`${raiz}/pontos`, {
    filtros: [
      ['funcionarioId', '==', turno.funcionarioId],
      ['data', '>=', paraISO(inicio - ANTES_DA_ENTRADA_MS)],
      ['data', '<=', paraISO(inicio + DEPOIS_DA_ENTRADA_MS)],
    ],
  })
  return entradaDoTurno(inicio, batidas) === null
}

/** Parte do turno como está, e não da mudança: repetido ou atrasado, chega ao mesmo extra. */
export const acertarExtra = (banco: Banco, ambiente: string, id: string, em: Date): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const caminho = `${caminhoDaColecao(ambiente, 'extras')}/${id}`
    const [turno, extra] = await Promise.all([t.ler<Turno>(`${raiz}/turnos/${id}`), t.ler<Extra>(caminho)])
    const { funcionarioId, postoId } = turno ?? extra ?? {}
    if (!funcionarioId || !postoId) return
    const [pessoa, posto, escalas, tabela] = await Promise.all([
      banco.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`),
      banco.ler<Posto>(`${raiz}/postos/${postoId}`),
      banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
      t.buscar<ValorDoExtraNaTabela>(`${raiz}/extras_tabela`),
    ])
    const jaTinhaSaido = !!turno && (await saiuAntesDo(turno, pessoa, banco, raiz))
    const mudanca = extraDoTurno({ turno, extra, pessoa, posto, escalas, tabela, jaTinhaSaido })
    if (!mudanca || isDeepStrictEqual({ ...extra, ...mudanca }, { ...extra })) return
    if (extra) t.atualizar(caminho, { ...mudanca, atualizadoEm: em })
    else t.criar(caminho, { ...mudanca, criadoEm: em, atualizadoEm: em })
  })

/** Os que já estavam a pagar a quem tinha saído, antes de a saída os cancelar. */
export async function acertarExtrasDeQuemSaiu(banco: Banco): Promise<void> {
  for (const { id: ambiente } of await banco.buscar('orgs')) {
    const porVir = await banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), {
      filtros: [
        ['status', 'in', [...SITUACOES_PENDENTES]],
        ['data', '>=', hoje()],
      ],
    })
    for (const { id } of porVir) await acertarExtra(banco, ambiente, id, new Date())
  }
}
