import { randomBytes } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID, iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { marcaDaInclusao, type VeredictoForaDaHora, veredictoDeInclusaoForaDaHora } from '@/noites/lancar/foraDaHora'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { podeCorrigirValores } from '../../encerrar/podeCorrigirValores'
import { cabeNaVaga, semReservasLargadas } from '../../escalar/lugarNaEquipe'
import { equipeNasVagas } from '../../noite/contasDaNoite'
import { entradasDeHistoricoDaEquipe } from '../../noite/historicoDoEvento'
import { levarRegistros } from '../../noite/servidor/levarRegistros'
import { autorDoHistorico, gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas, mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import type { Escalado, Evento, LocalDeEvento, Prestador } from '../../tipos'
import { errosDoEvento, type FormularioDoEvento, formularioDoEvento, vagasParaGravar } from '../formularioDoEvento'
import { comDiarias, comReservados, juntarFormulario } from '../juntarNoite'

const texto = (maximo: number) => z.string().max(maximo)
const id = z.string().regex(/^[^/]{1,128}$/)
const centavos = z.number().int().min(0).max(100_000_000)
const pessoa = z.object({ prestadorId: id, nome: texto(200) })

const vaga = z.object({
  funcao: texto(60),
  rotulo: texto(60).optional(),
  quantidade: z.number().int().min(0).max(500),
  diariaCentavos: centavos.optional(),
  cobradoCentavos: centavos.optional(),
  refeicaoCentavos: centavos.optional(),
  comissaoCentavos: centavos.optional(),
  reservadaPara: z.array(pessoa).max(500).optional(),
})

// O resto do que se sabe de cada um fica como está guardado: daqui só vêm a pessoa, a função, a diária e a resposta.
const escalado = pessoa.extend({
  funcao: texto(60),
  diariaCentavos: centavos.optional(),
  confirmacao: z.enum(['pendente', 'convidado', 'confirmado', 'recusado']).optional(),
})

export const formularioPedido = z.object({
  nome: texto(160),
  localId: texto(128),
  data: z.string().refine(ehDiaIso, 'Confira a data do evento.'),
  horaChegada: texto(5),
  horaInicio: texto(5),
  horaFim: texto(5),
  horaLiberaSaida: texto(5),
  modoConvite: z.enum(['confirmacao', 'disponibilidade']),
  vagas: z.array(vaga).max(100),
  escalados: z
    .array(escalado)
    .max(1000)
    .refine(
      equipe => new Set(equipe.map(e => e.prestadorId)).size === equipe.length,
      'Há alguém duas vezes na equipe.',
    ),
  materiais: z
    .array(
      z.object({
        descricao: texto(160),
        quantidade: z.number().min(0).max(100_000),
        custoUnitCentavos: centavos.optional(),
      }),
    )
    .max(100),
  observacoes: texto(5000),
  descricaoConvite: texto(3000),
})

export interface RespostaDoEvento {
  /** Vazia quando a noite já começou e falta dizer por que alguém entra. */
  ids: string[]
  foraDaHora?: VeredictoForaDaHora & { quemEntra: { nome: string; funcao: string }[] }
  /** Quantas pessoas responderam enquanto se editava, e continuam na escala. */
  mantidas: number
}

async function lerPessoas(t: Transacao, ambiente: string, { vagas, escalados }: FormularioDoEvento) {
  const ids = new Set([...escalados, ...vagas.flatMap(v => v.reservadaPara ?? [])].map(p => p.prestadorId))
  if (!ids.size) return new Map<string, Prestador>()
  return mapaPorId(await t.buscar<Prestador>(`orgs/${ambiente}/prestadores`, { filtros: [[CAMPO_ID, 'in', [...ids]]] }))
}

/** Quem não vê dinheiro muda horários, notas e gente; as vagas, o material e as diárias ficam os que estão guardados. */
function soOQuePode(poeVagas: boolean, form: FormularioDoEvento, guardado: FormularioDoEvento): FormularioDoEvento {
  if (poeVagas) return form
  // Noutra função, a diária combinada já não serve: vale a da vaga nova.
  const diariaDe = ({ prestadorId, funcao: onde }: Escalado) =>
    guardado.escalados.find(e => e.prestadorId === prestadorId && e.funcao === onde)?.diariaCentavos
  return {
    ...form,
    vagas: guardado.vagas,
    materiais: guardado.materiais,
    escalados: form.escalados.map(e => ({ ...e, diariaCentavos: diariaDe(e) })),
  }
}

function juntar(aoAbrir: FormularioDoEvento, agora: FormularioDoEvento, guardado: FormularioDoEvento) {
  try {
    return juntarFormulario(aoAbrir, agora, guardado)
  } catch (erro) {
    throw recusa(motivoDaRecusa(erro) ?? 'Outra pessoa mudou este evento. Abra de novo e repita a sua mudança.')
  }
}

/** O que o termo diz da noite, fora quem trabalhou. */
const noTermo = ({ data, localId, vagas }: FormularioDoEvento) => [
  data,
  localId,
  vagasParaGravar(vagas).map(({ reservadaPara, rotulo = '', ...vaga }) => ({ ...vaga, rotulo })),
]

/** O que, além disso, o papel assinado mostra. */
const impressoNoTermo = ({ nome, horaInicio, horaFim }: FormularioDoEvento) => [nome.trim(), horaInicio, horaFim]

async function lerLocal(t: Transacao, ator: Ator, form: FormularioDoEvento): Promise<LocalDeEvento> {
  const local = await t.ler<LocalDeEvento>(`orgs/${ator.orgId}/eventos_locais/${form.localId || '-'}`)
  const alcanca = !!local && estaAoAlcance('eventos_locais', ator, { id: local.id, dados: { ...local } })
  recusarSe(primeiroErro(errosDoEvento(form, () => alcanca)))
  return local!
}

function conferirOQueSeAssinou(antes: Evento, form: FormularioDoEvento, guardado: FormularioDoEvento): void {
  const mudaOPapel = !!antes.assinaturaLocal && !iguais(impressoNoTermo(form), impressoNoTermo(guardado))
  if (!mudaOPapel && iguais(noTermo(form), noTermo(guardado))) return
  const { pode, motivo } = podeCorrigirValores(antes)
  if (!pode) throw recusa(motivo)
}

/** A página já não deixa passar das vagas; dois ao mesmo tempo poriam duas pessoas na última. */
function conferirVagas(antes: Evento, vagas: Evento['vagas'], equipe: Escalado[]): void {
  const ocupavam = new Map(equipeNasVagas(antes).map(e => [e.prestadorId, e.funcao]))
  const ocupam = equipeNasVagas({ escalados: equipe }).filter(e => ocupavam.get(e.prestadorId) !== e.funcao)
  for (const { prestadorId, funcao } of ocupam) {
    const resto = equipe.filter(e => e.prestadorId !== prestadorId)
    const cabe = cabeNaVaga(vagas, resto, funcao)
    recusarSe(!cabe.pode && cabe.motivo)
  }
}

export interface NoitesAGravar {
  /** Sem ele, nascem eventos: um em cada data. */
  eventoId?: string
  datas: readonly string[]
  form: z.output<typeof formularioPedido>
  aoAbrir?: z.output<typeof formularioPedido>
  motivo: string
  /** Quem não vê dinheiro só põe vagas quando o preço delas vem do que está guardado. */
  poeVagas: boolean
}

export async function gravarNoites(
  t: Transacao,
  ator: Ator,
  { eventoId, datas, form: pedido, aoAbrir, motivo, poeVagas }: NoitesAGravar,
): Promise<RespostaDoEvento> {
  if (!atorPode(ator, eventoId ? 'editar' : 'inserir') || (!eventoId && !poeVagas))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')

  const antes = eventoId ? await lerNoiteDaPessoa(t, ator, eventoId) : null
  const guardado = formularioDoEvento(antes, pedido.data)
  const completo = pedido as FormularioDoEvento
  const meu = antes ? soOQuePode(poeVagas, completo, guardado) : completo
  const inicial = antes ? soOQuePode(poeVagas, (aoAbrir ?? guardado) as FormularioDoEvento, guardado) : null
  const form = inicial ? juntar(inicial, meu, guardado) : meu

  const local = await lerLocal(t, ator, form)
  if (antes) conferirOQueSeAssinou(antes, form, guardado)

  const agora = agoraEmISO()
  const pessoas = await lerPessoas(t, ator.orgId, form)
  const vagas = semReservasLargadas(vagasParaGravar(form.vagas), antes?.escalados, form.escalados)
  const equipe = comDiarias(vagas, comReservados(vagas, form.escalados, pessoas, agora), pessoas)
  const eram = new Set(antes?.escalados.map(e => e.prestadorId))
  const novos = equipe.filter(e => !eram.has(e.prestadorId))
  if (novos.some(e => !pessoas.has(e.prestadorId))) throw recusa('Uma das pessoas escaladas não está mais no cadastro.')
  if (antes) conferirVagas(antes, vagas, equipe)

  const dias = antes ? [form.data] : [...new Set([form.data, ...datas])].sort()
  const noite = { ...form, data: antes?.data ?? dias[0]!, status: antes?.status ?? ('Planejado' as const) }
  const veredicto = veredictoDeInclusaoForaDaHora({
    evento: noite,
    agora: Date.parse(agora),
    quem: ator,
    justificativa: motivo,
  })
  if (novos.length && !veredicto.pode) {
    const quemEntra = novos.map(({ nome, funcao: onde }) => ({ nome, funcao: onde }))
    return { ids: [], foraDaHora: { ...veredicto, quemEntra }, mantidas: 0 }
  }
  const marca = marcaDaInclusao(veredicto, ator, agora)
  const escalados = equipe.map((e): Escalado => {
    if (eram.has(e.prestadorId)) return e
    const entrou = { escaladoPor: ator.nome, escaladoEm: agora, ...(marca && { incluidoForaDaHora: marca }) }
    return { ...e, confirmacao: e.confirmacao ?? 'pendente', ...entrou }
  })
  const entradas = entradasDeHistoricoDaEquipe(antes?.escalados, escalados, autorDoHistorico(ator), agora)
  const { nome: localNome } = local
  // A casa pode ter ganhado um contratante depois: é por ele que a noite se cobra e se mostra. Mas o que um assinou, ou
  // recebeu na fatura, não passa para o seguinte.
  const clienteId = (antes && !podeCorrigirValores(antes).pode && antes.clienteId) || local.clienteId
  if (antes && (antes.data !== form.data || antes.localId !== form.localId || antes.clienteId !== clienteId)) {
    for (const presenca of await lerPresencas(t, ator.orgId, antes.id))
      mudarPresenca(t, ator, presenca, { data: form.data, localId: form.localId, localNome, clienteId })
    const nome = form.nome.trim()
    await levarRegistros(t, ator.orgId, { ...antes, ...form, nome, localNome, clienteId })
  }
  const ids = dias.map(data => {
    const evento: Evento = {
      ...(antes ?? { id: novoId(), status: 'Planejado', conviteToken: randomBytes(18).toString('base64url') }),
      ...form,
      data,
      nome: form.nome.trim(),
      observacoes: form.observacoes.trim(),
      descricaoConvite: form.descricaoConvite.trim(),
      localNome,
      clienteId,
      vagas,
      escalados,
      campoHistorico: [...(antes?.campoHistorico ?? []), ...entradas],
    }
    gravarNoite(t, ator, antes, evento)
    return evento.id
  })
  const daPagina = new Set([...(aoAbrir?.escalados ?? []), ...pedido.escalados].map(e => e.prestadorId))
  return { ids, mantidas: antes?.escalados.filter(e => aoAbrir && !daPagina.has(e.prestadorId)).length ?? 0 }
}
