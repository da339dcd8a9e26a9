import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { mudarReservas } from '../../escalar/lugarNaEquipe'
import { novaEntradaDoHistorico } from '../../noite/historicoDoEvento'
import { autorDoHistorico } from '../../noite/servidor/noiteNaMesa'
import type { Evento, ModeloDeEquipe } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'

export interface PrestadorExcluido {
  /** De quantas escalas que ainda vêm a pessoa saiu. */
  retirado: number
  /** As fichas apagadas, com as que se juntaram a ela: as pastas saem do depósito depois. */
  ids: string[]
  /** Os retratos que ficaram noutra pasta. */
  fotos: string[]
}

/** Quantas diárias ficariam sem a chave de quem se apaga. */
export const diariasSemPagar = async (t: Transacao, raiz: string, prestadorId: string): Promise<number> => {
  const dela = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
    filtros: [['prestadorId', '==', prestadorId]],
  })
  return dela.filter(p => p.pagamento !== 'pago').length
}

/** O de quem foi barrado ao se cadastrar. O endereço é um campo da ficha, e poderia apontar para outro arquivo. */
const retratoDoCaso = (orgId: string, { fotoUrl = '' }: Prestador): boolean =>
  caminhoProtegidoDe(fotoUrl).startsWith(`orgs/${orgId}/cadastro_bloqueios/`)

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
  await tirarDosModelos(t, raiz, new Set(ids))
  await soltarChaves(t, ator.orgId, 'prestadores', ficha)
  for (const id of ids)
    for (const colecao of ['prestadores', 'prestadores_fiscal', 'prestadores_links'])
      t.apagar(`${raiz}/${colecao}/${id}`)
  anotarNaTrilha(t, ator, {
    acao: 'exclusao',
    colecao: 'prestadores',
    docId: prestadorId,
    antes: { ...ficha },
    depois: null,
  })
  return { retirado, ids, fotos: fichas.flatMap(p => (retratoDoCaso(ator.orgId, p) ? [p.fotoUrl!] : [])) }
}

async function tirarDosModelos(t: Transacao, raiz: string, ids: ReadonlySet<string>): Promise<void> {
  for (const { id, vagas } of await t.buscar<ModeloDeEquipe>(`${raiz}/eventos_modelos`))
    if (vagas.some(v => v.reservadaPara?.some(r => ids.has(r.prestadorId))))
      t.atualizar(`${raiz}/eventos_modelos/${id}`, {
        vagas: mudarReservas(vagas, reservas => reservas.filter(r => !ids.has(r.prestadorId))),
      })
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
      vagas: mudarReservas(vagas, reservas => reservas.filter(outra)),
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
