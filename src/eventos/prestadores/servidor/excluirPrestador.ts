import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { PresencaDeEvento } from '@/noites/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { novaEntradaDoHistorico } from '../../noite/historicoDoEvento'
import { autorDoHistorico } from '../../noite/servidor/noiteNaMesa'
import type { Evento, Prestador } from '../../tipos'

export interface PrestadorExcluido {
  /** De quantas escalas que ainda vêm a pessoa saiu. */
  retirado: number
  /** O caminho do retrato, que sai do depósito depois da ficha. */
  retrato: string | null
}

/** Quantas diárias ficariam sem a chave de quem se apaga. */
export const diariasSemPagar = async (t: Transacao, raiz: string, prestadorId: string): Promise<number> => {
  const dela = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
    filtros: [['prestadorId', '==', prestadorId]],
  })
  return dela.filter(p => p.pagamento !== 'pago').length
}

/** Só das pastas dos cadastros: o endereço é um campo da ficha, e poderia apontar para outro arquivo. */
function retratoGuardado(orgId: string, { fotoUrl }: Prestador): string | null {
  const caminho = caminhoProtegidoDe(fotoUrl ?? '')
  return ['prestadores', 'cadastro_bloqueios'].some(pasta => caminho.startsWith(`orgs/${orgId}/${pasta}/`)) &&
    !caminho.includes('..')
    ? caminho
    : null
}

/** A ficha e o rosto somem; presenças, pagamentos e a história ficam. */
export async function excluirPrestador(t: Transacao, ator: Ator, prestadorId: string): Promise<PrestadorExcluido> {
  const raiz = `orgs/${ator.orgId}`
  const ficha = await t.ler<Prestador>(`${raiz}/prestadores/${prestadorId}`)
  if (!ficha) throw recusa('Este prestador não existe mais.')
  for (const colecao of ['biometria_eventos', 'biometria'])
    for (const { id } of await t.buscar(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', prestadorId]] }))
      t.apagar(`${raiz}/${colecao}/${id}`)
  const eventos = await t.buscar<Evento>(`${raiz}/eventos`, { filtros: [['data', '>=', hoje()]] })
  const comEla = eventos.filter(e => !e.encerradoEm && e.escalados?.some(p => p.prestadorId === prestadorId))
  for (const evento of comEla) {
    const { nome: saiu, funcao } = evento.escalados.find(p => p.prestadorId === prestadorId)!
    const entrada = novaEntradaDoHistorico(autorDoHistorico(ator), agoraEmISO(), 'remover', {
      prestadorId,
      saiu,
      funcao,
      motivo: 'cadastro do prestador excluído',
    })
    t.atualizar(`${raiz}/eventos/${evento.id}`, {
      escalados: evento.escalados.filter(p => p.prestadorId !== prestadorId),
      campoHistorico: [...(evento.campoHistorico ?? []), entrada],
    })
  }
  await soltarChaves(t, ator.orgId, 'prestadores', ficha)
  t.apagar(`${raiz}/prestadores/${prestadorId}`)
  anotarNaTrilha(t, ator, 'exclusao', 'prestadores', prestadorId, { ...ficha }, null)
  return { retirado: comEla.length, retrato: retratoGuardado(ator.orgId, ficha) }
}
