/*
 * Turns the little that the phone sends into the full event form and hands it to gravarNoites, for
 * a new night or an existing one. Both paths read the house first, because its contratante decides
 * which prices and models apply. Creation starts from an empty form, which a model may fill;
 * editing starts from the stored night and merges the quantities with what someone else may have
 * saved meanwhile. Everything runs in the caller's transaction.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import {
  aplicarModelo,
  definirQuantidadeDaVaga,
  type FormularioDoEvento,
  formularioDoEvento,
  precosDaCasa,
} from '../../montar/formularioDoEvento'
import { gravarNoites } from '../../montar/servidor/gravarNoites'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { juntarValoresDoEvento, valor } from '../../noite/valores'
import type { Evento, LocalDeEvento, ModeloDeEquipe, ModoDeConvite, PrecoDeEvento, Vaga } from '../../tipos'

export interface QuantosDeCada {
  funcao: string
  quantidade: number
}

interface Horas {
  horaChegada: string
  horaInicio: string
  horaFim: string
  horaLiberaSaida: string
}

export interface NoiteDoCampo extends Horas {
  data: string
  modoConvite: ModoDeConvite
  /**
   * When editing, a missing list leaves the vagas alone, while an empty one removes them.
   */
  vagas?: readonly QuantosDeCada[]
}

export const PRECISA_DA_CENTRAL =
  'Este convite ocupa a vaga sozinho, por ordem de chegada. Peça à central, ou use o que só pergunta quem pode.'

/** O preço de cada vaga é o da tabela da casa, ou o que a noite já tinha: do celular só vem quantas pessoas. */
async function vagasComPreco(
  t: Transacao,
  { orgId }: Ator,
  casa: LocalDeEvento,
  pedidas: readonly QuantosDeCada[],
  atuais: readonly Vaga[],
): Promise<Vaga[]> {
  const { proprios, padrao } = precosDaCasa(
    await t.buscar<PrecoDeEvento>(`orgs/${orgId}/eventos_precos`),
    casa.clienteId,
  )
  // Functions that were not asked for drop out here. Those that stay keep their rows, and with
  // them the price agreed for the night.
  let vagas: Vaga[] = atuais.filter(({ funcao }) => pedidas.some(uma => uma.funcao === funcao))
  for (const { funcao, quantidade } of pedidas) {
    const linhas = vagas.filter(vaga => vaga.funcao === funcao)
    const primeira = linhas[0]
    if (primeira) {
      // Only the first row of a function absorbs the change. With rows of 4 and 3, asking for 9
      // makes the first 6; asking for 2 is refused, because the second row alone already has 3.
      const nasOutras = linhas.slice(1).reduce((soma, vaga) => soma + vaga.quantidade, 0)
      recusarSe(
        quantidade < nasOutras && `${funcao}: há vagas com preços diferentes nesta noite. Quem as diminui é a central.`,
      )
      vagas = vagas.map(vaga => (vaga === primeira ? { ...vaga, quantidade: quantidade - nasOutras } : vaga))
      continue
    }
    // The prices of the house's own contratante come first, so they win over the general ones.
    // Only functions new to the night get this far.
    const preco = [...proprios, ...padrao].find(linha => linha.funcao === funcao)
    if (!preco) throw recusa(`${funcao}: esta casa não tem preço para a função. Peça à central.`)
    vagas = definirQuantidadeDaVaga(vagas, preco, quantidade)
  }
  return vagas
}

const emMapa = (linhas: readonly QuantosDeCada[]) => {
  const soma = new Map<string, number>()
  // The same function may be in several rows with different prices, so they are added: 2 and 3
  // count as 5.
  for (const { funcao, quantidade } of linhas) soma.set(funcao, (soma.get(funcao) ?? 0) + valor(quantidade))
  return soma
}

/** As quantidades que esta pessoa mudou, por cima das guardadas: as outras podem ter mudado enquanto ela editava. */
function juntarQuantidades(
  aoAbrir: readonly QuantosDeCada[],
  pedidas: readonly QuantosDeCada[],
  guardadas: readonly QuantosDeCada[],
): QuantosDeCada[] {
  const eram = emMapa(aoAbrir)
  const sao = emMapa(pedidas)
  const estao = emMapa(guardadas)
  // A function found only in aoAbrir needs no turn: it is gone from both the request and the
  // stored night.
  return [...new Set([...estao.keys(), ...sao.keys()])].flatMap(funcao => {
    // Say the form opened with 4. Asking for 6 with 4 stored gives 6; leaving 4 with 5 stored
    // keeps the 5; asking for 6 with 5 stored is refused, since both people changed it to
    // different numbers.
    const [era = 0, quer = 0, esta = 0] = [eram.get(funcao), sao.get(funcao), estao.get(funcao)]
    recusarSe(
      quer !== era &&
        esta !== era &&
        esta !== quer &&
        `Outra pessoa mudou as vagas de ${funcao} enquanto você editava, e nada foi gravado. Abra de novo e confira.`,
    )
    const quantidade = quer === era ? esta : quer
    // Zero leaves the function out, and vagasComPreco then removes its rows.
    return quantidade ? [{ funcao, quantidade }] : []
  })
}

async function lerCasa(t: Transacao, { orgId }: Ator, localId: string): Promise<LocalDeEvento> {
  const casa = await t.ler<LocalDeEvento>(`orgs/${orgId}/eventos_locais/${localId}`)
  if (!casa) throw recusa('Escolha a casa.')
  return casa
}

async function aplicarModeloDaCasa(
  t: Transacao,
  { orgId }: Ator,
  casa: LocalDeEvento,
  modeloId: string,
  form: FormularioDoEvento,
): Promise<FormularioDoEvento> {
  const modelo = await t.ler<ModeloDeEquipe>(`orgs/${orgId}/eventos_modelos/${modeloId}`)
  // A model without a contratante serves any house; one that has it serves only the houses of that
  // same contratante.
  if (!modelo || (modelo.clienteId && modelo.clienteId !== casa.clienteId)) throw recusa('Escolha a equipe (modelo).')
  // The model keeps its values apart, and juntarValoresDoEvento joins them to an event, so a
  // minimal one is built. The cast hides that the other fields are missing: reading one of them
  // there would give undefined.
  const base = { vagas: modelo.vagas, materiais: modelo.materiais, escalados: [] } as unknown as Evento
  const { vagas, materiais = [] } = juntarValoresDoEvento(base, modelo.valores)
  const aplicado = aplicarModelo(form, { ...modelo, vagas, materiais })
  // A hora que se digitou vale mais que a do modelo.
  const hora = (campo: keyof Horas) => form[campo] || aplicado[campo]
  return {
    ...aplicado,
    horaChegada: hora('horaChegada'),
    horaInicio: hora('horaInicio'),
    horaFim: hora('horaFim'),
    horaLiberaSaida: hora('horaLiberaSaida'),
  }
}

export async function criarNoCampo(
  t: Transacao,
  ator: Ator,
  { localId, modeloId, vagas = [], ...noite }: NoiteDoCampo & { localId: string; modeloId?: string },
): Promise<string[]> {
  const casa = await lerCasa(t, ator, localId)
  const vazio = { ...formularioDoEvento(null, hoje()), ...noite, localId, vagas: [] }
  // With a model, the vagas come from it and the requested list is not used.
  const form = modeloId
    ? await aplicarModeloDaCasa(t, ator, casa, modeloId, vazio)
    : { ...vazio, vagas: await vagasComPreco(t, ator, casa, vagas, []) }
  const { avisos } = await gravarNoites(t, ator, { datas: [], form, motivo: '', poeVagas: true })
  return avisos
}

export async function editarNoCampo(
  t: Transacao,
  ator: Ator,
  eventoId: string,
  { vagas, aoAbrir, ...noite }: NoiteDoCampo & { aoAbrir?: Required<NoiteDoCampo> },
): Promise<string[]> {
  const evento = await lerNoiteDaPessoa(t, ator, eventoId)
  recusarSe(evento.status === 'Cancelado' && 'Este evento foi cancelado.')
  const guardado = formularioDoEvento(evento, evento.data)
  const casa = await lerCasa(t, ator, evento.localId)
  // Without the opening snapshot there is nothing to compare with, and the requested quantities
  // count as they came.
  const pedidas = vagas && aoAbrir ? juntarQuantidades(aoAbrir.vagas, vagas, evento.vagas) : vagas
  const form = {
    ...guardado,
    ...noite,
    ...(pedidas && { vagas: await vagasComPreco(t, ator, casa, pedidas, evento.vagas) }),
  }
  // The vagas in aoAbrir are the stored ones because their merge was already done above; the other
  // fields are those the person saw on opening.
  const { foraDaHora, avisos } = await gravarNoites(t, ator, {
    eventoId,
    datas: [],
    form,
    aoAbrir: { ...guardado, ...aoAbrir, vagas: guardado.vagas },
    motivo: '',
    poeVagas: !!pedidas,
  })
  if (foraDaHora) throw recusa(foraDaHora.frase)
  return avisos
}
