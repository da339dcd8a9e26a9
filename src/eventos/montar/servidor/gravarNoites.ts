import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID, iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { abrirMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { podeCorrigirValores } from '../../encerrar/podeCorrigirValores'
import { cabeNaVaga, mudarReservas, semReservasLargadas, trocaDepoisDeEntrar } from '../../escalar/lugarNaEquipe'
import {
  marcaDaInclusao,
  momentoDaNoite,
  type VeredictoForaDaHora,
  veredictoDeInclusaoForaDaHora,
} from '../../lancar/foraDaHora'
import { avisosDoDinheiro } from '../../livros/servidor/avisosDoDinheiro'
import { equipeNasVagas } from '../../noite/contasDaNoite'
import { acimaDasVagas } from '../../noite/equipe'
import { entradasDeHistoricoDaEquipe } from '../../noite/historicoDoEvento'
import { levarRegistros } from '../../noite/servidor/levarRegistros'
import { autorDoHistorico, gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas, mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import { estaEncerrado } from '../../porta/noitesDaPorta'
import { fichaImpedida } from '../../prestadores/fichaImpedida'
import { porFuncaoNaFicha } from '../../prestadores/servidor/porFuncaoNaFicha'
import type { Escalado, Evento, LocalDeEvento } from '../../tipos'
import {
  convidarDeNovo,
  errosDoEvento,
  type FormularioDoEvento,
  formularioDoEvento,
  vagasParaGravar,
} from '../formularioDoEvento'
import { comDiarias, comReservados, juntarFormulario } from '../juntarNoite'

const texto = (maximo: number) => z.string().max(maximo)
const centavos = z.number().int().min(0).max(100_000_000)
const pessoa = z.object({ prestadorId: umId, nome: texto(200) })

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
  /** O que aconteceu à equipe e quem salvou não pediu: uma frase de cada vez. */
  avisos: string[]
}

/** As fichas de quem se escala, com aquelas a que alguma se juntou. */
async function lerPessoas(t: Transacao, ambiente: string, { vagas, escalados }: FormularioDoEvento) {
  const ler = async (ids: string[]) =>
    ids.length
      ? t.buscar<Prestador>(`orgs/${ambiente}/prestadores`, { filtros: [[CAMPO_ID, 'in', [...new Set(ids)]]] })
      : []
  const fichas = await ler([...escalados, ...vagas.flatMap(v => v.reservadaPara ?? [])].map(p => p.prestadorId))
  return mapaPorId([...fichas, ...(await ler(fichas.flatMap(({ juntadaEm }) => juntadaEm ?? [])))])
}

/**
 * Quem entra agora, numa cópia ou por um modelo, entra pela ficha de hoje: a que se juntou a outra dá lugar a ela, e a que a
 * porta não deixaria entrar fica de fora. Quem já estava na equipe continua, até alguém o tirar.
 */
function comFichasDeHoje(
  form: FormularioDoEvento,
  jaEstao: ReadonlySet<string>,
  pessoas: ReadonlyMap<string, Prestador>,
): { form: FormularioDoEvento; deixados: string[] } {
  const deixados = new Set<string>()
  const deHoje = <P extends { prestadorId: string; nome: string }>(lista: readonly P[]): P[] => {
    const atuais = lista.flatMap(pessoa => {
      if (jaEstao.has(pessoa.prestadorId)) return [pessoa]
      const ficha = pessoas.get(pessoa.prestadorId)
      const atual = ficha?.juntadaEm ? pessoas.get(ficha.juntadaEm) : ficha
      if (atual && !fichaImpedida(atual)) return [{ ...pessoa, prestadorId: atual.id, nome: atual.nome }]
      deixados.add(pessoa.nome)
      return []
    })
    const ja = new Set<string>()
    return atuais.filter(({ prestadorId }) => !ja.has(prestadorId) && ja.add(prestadorId))
  }
  const vagas = mudarReservas(form.vagas, deHoje)
  return { form: { ...form, vagas, escalados: deHoje(form.escalados) }, deixados: [...deixados] }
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

async function lerLocal(t: Transacao, ator: Ator, form: FormularioDoEvento, poeVagas: boolean): Promise<LocalDeEvento> {
  const local = await t.ler<LocalDeEvento>(`orgs/${ator.orgId}/eventos_locais/${form.localId || '-'}`)
  const alcanca = !!local && estaAoAlcance('eventos_locais', ator, { id: local.id, dados: { ...local } })
  const { valores, ...outros } = errosDoEvento(form, () => alcanca)
  // Quem só muda uma nota não tem como dar o preço que falta.
  recusarSe(primeiroErro({ ...outros, valores: poeVagas && valores }))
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

const respondeuPeloDia = ({ reservado, substituidoPorNome, confirmacao }: Escalado): boolean =>
  !reservado && !substituidoPorNome && (confirmacao === 'confirmado' || confirmacao === 'convidado')

type Noite = Pick<Evento, 'data' | 'localId' | 'horaChegada' | 'horaInicio' | 'horaFim'>

/** Já não é a noite a que as pessoas disseram que iam, e ainda se lhes pode perguntar. */
function outraNoite(antes: Noite, form: Noite, agora: number): 'dia' | 'local' | null {
  if (momentoDaNoite(form, agora) !== 'antes') return null
  return antes.data !== form.data ? 'dia' : antes.localId !== form.localId ? 'local' : null
}

/** Quem já entrou seria mandado embora no dia novo. */
function conferirQuemJaEntrou(antes: Noite, form: Noite, agora: number, quantos: number): void {
  const ficaParaDepois = form.data > antes.data && momentoDaNoite(form, agora) !== 'depois'
  recusarSe(
    quantos > 0 &&
      ficaParaDepois &&
      `${quantos} pessoa(s) já fizeram o check-in nesta noite: encerre-a ou cancele-a, e use "Duplicar" para o dia novo.`,
  )
}

const horasDaEquipe = ({ horaChegada, horaInicio, horaFim }: Noite) => [horaChegada, horaInicio, horaFim]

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
  const juntado = inicial ? juntar(inicial, meu, guardado) : meu

  const local = await lerLocal(t, ator, juntado, poeVagas)
  if (antes) conferirOQueSeAssinou(antes, juntado, guardado)

  const agora = agoraEmISO()
  const eram = new Set(antes?.escalados.map(e => e.prestadorId))
  const pessoas = await lerPessoas(t, ator.orgId, juntado)
  const { form, deixados } = comFichasDeHoje(juntado, eram, pessoas)
  const vagas = semReservasLargadas(vagasParaGravar(form.vagas), antes?.escalados, form.escalados)
  const equipe = comDiarias(vagas, comReservados(vagas, form.escalados, pessoas, agora), pessoas)
  const novos = equipe.filter(e => !eram.has(e.prestadorId))
  if (antes) conferirVagas(antes, vagas, equipe)

  const dias = antes ? [form.data] : [...new Set([form.data, ...datas])].sort()
  const veredictoDe = (data: string) =>
    veredictoDeInclusaoForaDaHora({
      evento: { ...form, data: antes?.data ?? data, status: antes?.status ?? 'Planejado' },
      agora: Date.parse(agora),
      quem: ator,
      justificativa: motivo,
    })
  const veredicto = veredictoDe(dias[0]!)
  if (novos.length && !veredicto.pode) {
    const quemEntra = novos.map(({ nome, funcao: onde }) => ({ nome, funcao: onde }))
    return { ids: [], foraDaHora: { ...veredicto, quemEntra }, mantidas: 0, avisos: [] }
  }
  const porVir = (evento: FormularioDoEvento | Evento) => momentoDaNoite(evento, Date.parse(agora)) === 'antes'
  const presencas = antes ? await lerPresencas(t, ator.orgId, antes.id) : []
  if (antes) conferirQuemJaEntrou(antes, form, Date.parse(agora), presencas.length)
  recusarSe(!!antes && trocaDepoisDeEntrar(antes.escalados, equipe, presencas))
  const mudouDe = antes && outraNoite(antes, form, Date.parse(agora))
  // Encerrada, a porta não atenderia ninguém no dia novo.
  recusarSe(
    !!antes &&
      !!mudouDe &&
      antes.status !== 'Cancelado' &&
      estaEncerrado(antes) &&
      'Este evento já foi encerrado: reative-o antes de o mudar, ou use "Duplicar" para a noite nova.',
  )
  const entraram = new Set(presencas.map(({ prestadorId }) => prestadorId))
  const aConvidar = new Set(
    equipe.flatMap(e =>
      mudouDe && eram.has(e.prestadorId) && respondeuPeloDia(e) && !entraram.has(e.prestadorId) ? e.prestadorId : [],
    ),
  )
  // Das noites que nascem juntas, só na que já começou se entra fora da hora.
  const escalarEm = (data: string) => {
    const foraDaHora = marcaDaInclusao(veredictoDe(data), ator, agora)
    return equipe.map((e): Escalado => {
      if (eram.has(e.prestadorId)) return aConvidar.has(e.prestadorId) ? convidarDeNovo(e) : e
      const entrou = {
        escaladoPor: ator.nome,
        escaladoEm: agora,
        ...(foraDaHora && { incluidoForaDaHora: foraDaHora }),
      }
      return { ...e, confirmacao: e.confirmacao ?? 'pendente', ...entrou }
    })
  }
  const escalados = escalarEm(dias[0]!)
  for (const { prestadorId, funcao } of escalados) porFuncaoNaFicha(t, ator.orgId, pessoas.get(prestadorId), funcao)
  const { nome: localNome } = local
  // A casa pode ter ganhado um contratante depois: é por ele que a noite se cobra e se mostra. Mas a noite que já houve, o
  // que um assinou ou recebeu na fatura não passam para o seguinte.
  const doContratante = antes?.localId === form.localId && !porVir(form)
  const clienteId = (antes && (doContratante || !podeCorrigirValores(antes).pode) && antes.clienteId) || local.clienteId
  const nome = form.nome.trim()
  const mudouDeLugar =
    antes && (antes.data !== form.data || antes.localId !== form.localId || antes.clienteId !== clienteId)
  if (mudouDeLugar)
    for (const presenca of presencas)
      mudarPresenca(t, ator, presenca, { data: form.data, localId: form.localId, localNome, clienteId })
  if (antes && (mudouDeLugar || antes.nome !== nome))
    await levarRegistros(t, ator.orgId, { ...antes, ...form, nome, localNome, clienteId })
  const ids = dias.map(data => {
    const daNoite = escalarEm(data)
    const entradas = entradasDeHistoricoDaEquipe(antes?.escalados, daNoite, autorDoHistorico(ator), agora)
    const evento: Evento = {
      ...(antes ?? { id: novoId(), status: 'Planejado', conviteToken: novoId(24) }),
      ...form,
      data,
      nome,
      observacoes: form.observacoes.trim(),
      descricaoConvite: form.descricaoConvite.trim(),
      localNome,
      clienteId,
      vagas,
      escalados: daNoite,
      // Quem se ofereceu disse que podia na noite de antes.
      ...(mudouDe && { disponiveis: [] }),
      campoHistorico: [...(antes?.campoHistorico ?? []), ...entradas],
    }
    gravarNoite(t, ator, antes, evento)
    return evento.id
  })
  const daPagina = new Set([...(aoAbrir?.escalados ?? []), ...pedido.escalados].map(e => e.prestadorId))
  const sobram = porVir(form) ? acimaDasVagas({ vagas, escalados }) : null
  const mudouAHora =
    !!antes &&
    !mudouDe &&
    momentoDaNoite(form, Date.parse(agora)) !== 'depois' &&
    !iguais(horasDaEquipe(antes), horasDaEquipe(form))
  const confirmados = escalados.filter(e => eram.has(e.prestadorId) && e.confirmacao === 'confirmado').length
  const mudouDeDia = antes && {
    era: { evento: antes, presencas },
    fica: { evento: { ...antes, data: form.data }, presencas },
  }
  const nosMeses = mudouDeDia ? await avisosDoDinheiro(abrirMesa(t, ator), [mudouDeDia]) : ''
  const continuam = new Set(escalados.map(e => e.prestadorId))
  const sairam = (antes?.escalados ?? []).filter(e => entraram.has(e.prestadorId) && !continuam.has(e.prestadorId))
  const avisos = [
    deixados.length > 0 && `Ficou de fora, com o cadastro bloqueado, inativo ou excluído: ${deixados.join(', ')}.`,
    sairam.length > 0 &&
      `Já têm presença nesta noite, e continuam no pagamento e na conta da casa: ${sairam.map(e => e.nome).join(', ')}.`,
    aConvidar.size > 0 && `O evento mudou de ${mudouDe}: ${aConvidar.size} pessoa(s) têm de ser convidadas de novo.`,
    !!antes?.clienteId &&
      antes.clienteId !== clienteId &&
      !poeVagas &&
      'O contratante mudou, e os preços são os do anterior: peça a quem os vê que confira.',
    mudouAHora && confirmados > 0 && `O horário mudou. Avise a equipe: ${confirmados} já tinham confirmado.`,
    sobram !== null && comInicialMaiuscula(sobram),
    nosMeses !== '' && nosMeses.trim(),
  ].filter(aviso => aviso !== false)
  return { ids, mantidas: antes?.escalados.filter(e => aoAbrir && !daPagina.has(e.prestadorId)).length ?? 0, avisos }
}
