import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { idDaPresenca, type PresencaDeEvento } from '@/noites/tipos'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { valor } from '../../noite/valores'
import type { Evento, Prestador, ValoresDoEvento } from '../../tipos'
import { CAMPOS_DO_PIX } from '../pixDoPrestador'

export interface PedidoDeJuncao {
  manterId: string
  sairIds: string[]
  /** De quem ficam o rosto e a chave PIX. */
  rostoDe: string
  pixDe: string
  /** Só conta o que o grupo tem. */
  ensaio: boolean
}

export interface RespostaDaJuncao {
  ok: boolean
  motivos: string[]
  antes: { presencas: number; diariasCentavos: number }
}

const eventosCom = async (t: Transacao, raiz: string, ids: ReadonlySet<string>): Promise<Evento[]> => {
  const eventos = await t.buscar<Evento>(`${raiz}/eventos`)
  return eventos.filter(e => [...(e.escalados ?? []), ...(e.disponiveis ?? [])].some(p => ids.has(p.prestadorId)))
}

/** Uma pessoa por lista: na que já tem a ficha que fica, a outra sai. */
function comOutroId<P extends { prestadorId: string; nome: string }>(
  lista: readonly P[] | undefined,
  sair: ReadonlySet<string>,
  fica: Prestador,
): P[] {
  const vistos = new Set<string>()
  const mudados = (lista ?? []).map(p =>
    sair.has(p.prestadorId) ? { ...p, prestadorId: fica.id, nome: fica.nome } : p,
  )
  return mudados.filter(p => !vistos.has(p.prestadorId) && vistos.add(p.prestadorId))
}

/** Presenças, escalas, rosto e chave passam para a ficha que fica; as outras continuam guardadas, marcadas como juntadas. */
export async function juntarPrestadores(t: Transacao, ator: Ator, pedido: PedidoDeJuncao): Promise<RespostaDaJuncao> {
  const { manterId, sairIds, rostoDe, pixDe, ensaio } = pedido
  const raiz = `orgs/${ator.orgId}`
  const todos = [manterId, ...sairIds]
  const sair = new Set(sairIds)
  const fichas = new Map(
    (await t.buscar<Prestador>(`${raiz}/prestadores`, { filtros: [[CAMPO_ID, 'in', todos]] })).map(p => [p.id, p]),
  )
  const fica = fichas.get(manterId)
  if (!fica || sair.has(manterId) || sairIds.some(id => !fichas.has(id)))
    throw recusa('Uma destas fichas não existe mais.')

  const presencas = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
    filtros: [['prestadorId', 'in', todos]],
  })
  const antes = {
    presencas: presencas.length,
    diariasCentavos: presencas.reduce((soma, p) => soma + valor(p.diariaCentavos), 0),
  }
  const porNoite = new Map<string, number>()
  for (const { eventoId } of presencas) porNoite.set(eventoId, (porNoite.get(eventoId) ?? 0) + 1)
  const repetidas = presencas.filter(p => (porNoite.get(p.eventoId) ?? 0) > 1 && sair.has(p.prestadorId))
  const naRemessa = presencas.filter(p => sair.has(p.prestadorId) && p.pagamento === 'em_remessa')
  const motivos = [
    ...repetidas.map(p => `As duas fichas têm presença em ${p.localNome}, na mesma noite: ${p.data}.`),
    ...(naRemessa.length ? ['Há diárias destas fichas numa remessa do banco: espere o retorno dela.'] : []),
  ]
  if (ensaio || motivos.length) return { ok: !motivos.length, motivos: [...new Set(motivos)], antes }

  for (const presenca of presencas.filter(p => sair.has(p.prestadorId))) {
    const { id, ...dados } = presenca
    const novo = { ...dados, prestadorId: manterId, prestadorNome: fica.nome, cpf: fica.cpf ?? dados.cpf ?? '' }
    t.apagar(`${raiz}/eventos_presencas/${id}`)
    t.gravar(`${raiz}/eventos_presencas/${idDaPresenca(presenca.eventoId, manterId)}`, novo)
  }
  for (const evento of await eventosCom(t, raiz, sair)) {
    t.atualizar(`${raiz}/eventos/${evento.id}`, {
      escalados: comOutroId(evento.escalados, sair, fica),
      disponiveis: comOutroId(evento.disponiveis, sair, fica),
    })
    const valores = await t.ler<ValoresDoEvento>(`${raiz}/eventos_valores/${evento.id}`)
    if (valores)
      t.atualizar(`${raiz}/eventos_valores/${evento.id}`, {
        escalados: valores.escalados.map(v => (sair.has(v.prestadorId) ? { ...v, prestadorId: manterId } : v)),
      })
  }
  const rostos = await t.buscar<BiometriaFacial>(`${raiz}/biometria_eventos`, {
    filtros: [['funcionarioId', 'in', todos]],
  })
  for (const rosto of rostos.filter(r => r.ativo))
    t.atualizar(
      `${raiz}/biometria_eventos/${rosto.id}`,
      rosto.funcionarioId === rostoDe
        ? { funcionarioId: manterId, nome: fica.nome }
        : { ativo: false, substituidoEm: agoraEmISO(), substituidoMotivo: 'ficha juntada a outra' },
    )

  const donoDoRosto = fichas.get(rostoDe)
  const donoDaChave = fichas.get(pixDe)
  const pix = Object.fromEntries(CAMPOS_DO_PIX.map(campo => [campo, donoDaChave?.[campo] ?? '']))
  const ficha = {
    ...(donoDaChave && donoDaChave !== fica && { ...pix, pixTipo: donoDaChave.pixTipo ?? 'cpf' }),
    ...(donoDoRosto && {
      temBiometria: !!donoDoRosto.temBiometria,
      ...(donoDoRosto.fotoUrl && { fotoUrl: donoDoRosto.fotoUrl }),
    }),
  }
  t.atualizar(`${raiz}/prestadores/${manterId}`, ficha)
  anotarNaTrilha(t, ator, 'alteracao', 'prestadores', manterId, { ...fica }, { ...fica, ...ficha })
  for (const id of sairIds) {
    const saiu = fichas.get(id)!
    // O CPF fica com a outra: duas fichas com ele não poderiam ser salvas.
    const juntada = {
      status: 'Inativo',
      juntadaEm: manterId,
      juntadaPor: ator.nome,
      juntadaQuando: agoraEmISO(),
      cpf: '',
      temBiometria: false,
    }
    await soltarChaves(t, ator.orgId, 'prestadores', saiu)
    t.atualizar(`${raiz}/prestadores/${id}`, juntada)
    anotarNaTrilha(t, ator, 'alteracao', 'prestadores', id, { ...saiu }, { ...saiu, ...juntada })
  }
  return { ok: true, motivos: [], antes }
}
