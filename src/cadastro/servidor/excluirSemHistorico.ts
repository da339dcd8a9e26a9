import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Funcionario } from '../tipos'
import { esquecimentos } from './esquecimentos'
import { caminhoDaFicha, lerFicha } from './fichas'
import {
  ehHistorico,
  frasesDasFalhas,
  lerPartesDaFicha,
  rastroDaPessoa,
  resumoDasCitacoes,
  temHistoricoAgora,
} from './rastro'

export interface RespostaDoHistorico {
  /** Falso quando alguma leitura falhou: sem ela não se sabe se há histórico. */
  ok: boolean
  historico?: { temHistorico: boolean; resumo: string }
  bloqueios: string[]
}

export async function consultarHistorico(contexto: Contexto, fichaId: string): Promise<RespostaDoHistorico> {
  await lerFicha(contexto, fichaId)
  const { citacoes, falhas } = await rastroDaPessoa(contexto.banco, contexto.ator.orgId, fichaId)
  if (falhas.length) return { ok: false, bloqueios: frasesDasFalhas(falhas) }
  const historico = citacoes.filter(ehHistorico)
  return {
    ok: true,
    historico: { temHistorico: historico.length > 0, resumo: resumoDasCitacoes(historico) },
    bloqueios: [],
  }
}

/** Apaga uma ficha que nunca foi usada, com a lotação e o rosto; a que tem histórico fica, e a resposta diz qual. */
export async function excluirSemHistorico(contexto: Contexto, fichaId: string): Promise<RespostaDoHistorico> {
  const { ator, banco } = contexto
  const { orgId } = ator
  const resposta = await consultarHistorico(contexto, fichaId)
  if (!resposta.ok || resposta.historico?.temHistorico) return resposta
  for (const { antes } of esquecimentos) await antes?.(contexto, { fichas: [fichaId] })
  const apagada = await banco.transacao(async t => {
    const caminho = caminhoDaFicha(orgId, fichaId)
    const ficha = await t.ler<Funcionario>(caminho)
    if (!ficha) return true
    if (await temHistoricoAgora(t, orgId, fichaId)) return false
    for (const { colecao, registros } of await lerPartesDaFicha(t, orgId, fichaId))
      for (const registro of registros) {
        t.apagar(`orgs/${orgId}/${colecao}/${registro.id}`)
        anotarNaTrilha(t, ator, { acao: 'exclusao', colecao, docId: registro.id, antes: registro, depois: null })
      }
    // Depois, já não haveria ficha por onde o apagar, e ele guarda os documentos, a família e a conta dela.
    const historico = await t.buscar(`orgs/${orgId}/funcionarios_historico`, {
      filtros: [['fichaId', 'in', [fichaId, ...(ficha.juntouFichas ?? [])]]],
    })
    for (const { id } of historico) t.apagar(`orgs/${orgId}/funcionarios_historico/${id}`)
    await soltarChaves(t, orgId, 'funcionarios', ficha)
    for (const { naTransacao } of esquecimentos) await naTransacao?.(t, orgId, { ...ficha, id: fichaId })
    t.apagar(caminho)
    anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'funcionarios', docId: fichaId, antes: ficha, depois: null })
    return true
  })
  return apagada ? resposta : consultarHistorico(contexto, fichaId)
}
