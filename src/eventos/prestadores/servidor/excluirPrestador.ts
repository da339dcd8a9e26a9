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
  /** Os caminhos dos retratos, que saem do depósito depois da ficha. */
  retratos: string[]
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

/** A ficha e o rosto somem, com os das que se juntaram a ela; presenças, pagamentos e a história ficam. */
export async function excluirPrestador(t: Transacao, ator: Ator, prestadorId: string): Promise<PrestadorExcluido> {
  const raiz = `orgs/${ator.orgId}`
  const ficha = await t.ler<Prestador>(`${raiz}/prestadores/${prestadorId}`)
  if (!ficha || ficha.juntadaEm) throw recusa('Este prestador não existe mais.')
  const juntadas = await t.buscar<Prestador>(`${raiz}/prestadores`, { filtros: [['juntadaEm', '==', prestadorId]] })
  const fichas = [ficha, ...juntadas]
  const ids = fichas.map(({ id }) => id)
  for (const colecao of ['biometria_eventos', 'biometria'])
    for (const { id } of await t.buscar(`${raiz}/${colecao}`, { filtros: [['funcionarioId', 'in', ids]] }))
      t.apagar(`${raiz}/${colecao}/${id}`)
  const retirado = await tirarDasNoites(t, ator, prestadorId)
  await soltarChaves(t, ator.orgId, 'prestadores', ficha)
  for (const { id } of fichas) t.apagar(`${raiz}/prestadores/${id}`)
  anotarNaTrilha(t, ator, 'exclusao', 'prestadores', prestadorId, { ...ficha }, null)
  return { retirado, retratos: fichas.flatMap(p => retratoGuardado(ator.orgId, p) ?? []) }
}

/** Das noites que ainda vêm, também da fila e das vagas reservadas: dali, a próxima gravação a poria de volta na escala. */
async function tirarDasNoites(t: Transacao, ator: Ator, prestadorId: string): Promise<number> {
  const raiz = `orgs/${ator.orgId}`
  const outra = (p: { prestadorId: string }) => p.prestadorId !== prestadorId
  const eventos = await t.buscar<Evento>(`${raiz}/eventos`, { filtros: [['data', '>=', hoje()]] })
  let retirado = 0
  for (const { id, encerradoEm, escalados = [], disponiveis = [], vagas = [], campoHistorico = [] } of eventos) {
    const reservadas = vagas.flatMap(v => v.reservadaPara ?? [])
    if (encerradoEm || [...escalados, ...disponiveis, ...reservadas].every(outra)) continue
    const escalado = escalados.find(p => !outra(p))
    if (escalado) retirado++
    t.atualizar(`${raiz}/eventos/${id}`, {
      escalados: escalados.filter(outra),
      disponiveis: disponiveis.filter(outra),
      vagas: vagas.map(v => (v.reservadaPara ? { ...v, reservadaPara: v.reservadaPara.filter(outra) } : v)),
      ...(escalado && {
        campoHistorico: [
          ...campoHistorico,
          novaEntradaDoHistorico(autorDoHistorico(ator), agoraEmISO(), 'remover', {
            prestadorId,
            saiu: escalado.nome,
            funcao: escalado.funcao,
            motivo: 'cadastro do prestador excluído',
          }),
        ],
      }),
    })
  }
  return retirado
}
