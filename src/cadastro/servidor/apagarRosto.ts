import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha, pastaDasFotos } from './fichas'

/**
 * O rosto não prova horas nem dinheiro: o de quem saiu apaga-se, ainda que a ficha tenha de ficar. Quem ainda está na empresa bate o
 * ponto com ele. Falso quando não havia nada a apagar, ou não se podia.
 */
export async function apagarRosto(
  { ator, banco, arquivos }: Contexto,
  { id: fichaId, juntouFichas = [] }: Funcionario,
  motivo: string,
): Promise<boolean> {
  const { orgId } = ator
  const ids = [fichaId, ...juntouFichas]
  const fotos = (await Promise.all(ids.map(id => arquivos.listar(pastaDasFotos(orgId, id))))).flat()
  const apagado = await banco.transacao(async t => {
    const caminho = caminhoDaFicha(orgId, fichaId)
    const ficha = await t.ler<Funcionario>(caminho)
    if (!ficha || estaAtivaEm(ficha)) return false
    const rostos = await t.buscar(`orgs/${orgId}/biometria`, { filtros: [['funcionarioId', 'in', ids]] })
    if (!rostos.length && !fotos.length && !ficha.fotoUrl) return false
    for (const { id } of rostos) t.apagar(`orgs/${orgId}/biometria/${id}`)
    if (ficha.fotoUrl) t.atualizar(caminho, { fotoUrl: '', atualizadoEm: new Date() })
    anotarAcaoNaTrilha(t, ator, {
      colecao: 'funcionarios',
      docId: fichaId,
      alvo: ficha.nome,
      resumo: `Apagou o rosto e a foto de "${ficha.nome}": ${motivo}`,
    })
    return true
  })
  if (apagado) for (const { caminho } of fotos) await arquivos.apagar(caminho)
  return apagado
}
