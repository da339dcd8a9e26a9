import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import { abrirMesa, mudarNaMesa } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { pastaDoPrestador } from './fotosDoPrestador'

/** Some só o retrato: a porta continua a reconhecer o rosto. Responde as fotos que saem do depósito depois. */
export async function removerFoto(t: Transacao, ator: Ator, prestadorId: string): Promise<string[]> {
  const mesa = abrirMesa(t, ator)
  const lugar = `${mesa.raiz}/prestadores/${prestadorId}` as const
  const ficha = await t.ler(lugar)
  const rostos = await t.buscar(`${mesa.raiz}/biometria_eventos`, {
    filtros: [['funcionarioId', '==', prestadorId]],
  })
  if (ficha?.fotoUrl) {
    const { fotoUrl: _, ...semFoto } = ficha
    t.atualizar(lugar, { fotoUrl: new MarcaDeEscrita({ $m: 'apagar' }) })
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'prestadores',
      docId: prestadorId,
      antes: { ...ficha },
      depois: { ...semFoto, fotoUrl: null },
    })
  }
  const comFoto = rostos.filter(({ fotoUrl }) => fotoUrl)
  for (const rosto of comFoto) mudarNaMesa(mesa, 'biometria_eventos', rosto, { fotoUrl: null })
  // O endereço é um campo que a página grava: só sai do depósito o que está nas pastas da pessoa.
  const juntadas = await t.buscar(`${mesa.raiz}/prestadores`, { filtros: [['juntadaEm', '==', prestadorId]] })
  const dela = [prestadorId, ...juntadas.map(({ id }) => id)].map(id => `${pastaDoPrestador(ator.orgId, id)}/`)
  const fotos = [ficha, ...comFoto].flatMap(registro => registro?.fotoUrl || [])
  return [...new Set(fotos)].filter(foto => dela.some(pasta => caminhoProtegidoDe(foto).startsWith(pasta)))
}
