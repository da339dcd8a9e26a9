/*
 * Answers the requests of the field screens through a single function: the act named in the
 * request picks its input schema, the permission it needs and the code that runs. The request is
 * parsed first, then the permission is checked, and only then does the switch dispatch. Agenda,
 * options and people search are plain reads; the invitation reads its night in a transaction and
 * the rest after it. Creating, editing, staffing and the term are handed to functions of
 * neighbouring modules together with a transaction, and every answer uses the same shape of
 * optional fields.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { umId } from '@/data/servidor/umId'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import { abasDoAppDeEventos } from '@/sessao/permissoes/abas'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { comPadroes } from '@/shell/identidade/identidade'
import { abreAba, temAba } from '../../direitos'
import { mudarEquipeDaNoite } from '../../escalar/servidor/mudarEquipeDaNoite'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { TermoDoEvento } from '../../termo/dadosDoTermo'
import { agirNoTermo } from '../../termo/servidor/agirNoTermo'
import type { Evento, LocalDeEvento, ModeloDeEquipe, ModoDeConvite, PrecoDeEvento } from '../../tipos'
import { type EventoNoCampo, eventoNoCampo } from '../eventoNoCampo'
import { criarNoCampo, editarNoCampo, PRECISA_DA_CENTRAL } from './montarNoCampo'

/**
 * The agenda window counts from today on both sides and includes both ends: on 10 March it runs
 * from 8 March to 24 April.
 */
const DIAS_DE_ONTEM = 2
const DIAS_A_FRENTE = 45
const PESSOAS_NA_BUSCA = 30

const dia = z.string().refine(ehDiaIso, 'Confira a data do evento.')
/**
 * Only the length is limited, so an empty string passes; creating a night from a model relies on
 * this to let the model's hour fill a blank one.
 */
const hora = z.string().max(5)
const horas = { horaChegada: hora, horaInicio: hora, horaFim: hora, horaLiberaSaida: hora }
const modoConvite = z.enum(['confirmacao', 'disponibilidade'])
/**
 * The name is trimmed before its minimum is tested, so one made of spaces is refused. As a
 * quantity starts at 1, a function is removed by leaving it out of the list, not by sending zero.
 */
const vagas = z
  .array(z.object({ funcao: z.string().trim().min(1).max(60), quantidade: z.int().min(1).max(500) }))
  .max(60)
/**
 * Shared by creation, editing and the aoAbrir snapshot, so that what was sent and what was on
 * screen can be compared field by field.
 */
const noiteMudada = { data: dia, modoConvite, ...horas }
const pessoa = { eventoId: umId, prestadorId: umId }
const assinatura = { nome: z.string().trim().max(160), cargo: z.string().trim().max(160) }

/**
 * The literal in acao selects the member to validate against, and later narrows pedido inside the
 * switch.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('agenda') }),
  z.object({ acao: z.literal('opcoes') }),
  z.object({ acao: z.literal('escalarDisponivel'), ...pessoa, motivo: z.string().max(300).optional() }),
  z.object({ acao: z.literal('descartarDisponivel'), ...pessoa }),
  z.object({ acao: z.literal('linkConvite'), eventoId: umId }),
  z.object({
    acao: z.literal('criarEvento'),
    chave: z.string().max(100),
    localId: umId,
    ...noiteMudada,
    modeloId: umId.optional(),
    vagas: vagas.optional(),
  }),
  z.object({
    acao: z.literal('editarEvento'),
    eventoId: umId,
    ...noiteMudada,
    vagas: vagas.optional(),
    /** Como a noite estava quando se abriu o formulário: o que outra pessoa mudou depois fica. */
    aoAbrir: z.object({ ...noiteMudada, vagas }).optional(),
  }),
  z.object({ acao: z.literal('prestadores'), termo: z.string().max(100) }),
  z.object({ acao: z.enum(['termo', 'termoLink', 'termoLinkEmpresa']), eventoId: umId }),
  z.object({ acao: z.literal('assinarEmpresa'), eventoId: umId, ...assinatura, rubricaDataUrl: z.string() }),
])

type Pedido = z.output<typeof acao>

/** O que cada ato pede; a agenda e as opções são de quem abre qualquer parte do app, e ler o termo, de quem o abre. */
const ABA_DO_ATO: Partial<Record<Pedido['acao'], string>> = {
  escalarDisponivel: 'eventos-campo-escala',
  descartarDisponivel: 'eventos-campo-escala',
  linkConvite: 'eventos-campo-escala',
  criarEvento: 'eventos-campo-criar',
  editarEvento: 'eventos-campo-criar',
  prestadores: 'eventos-campo-rosto',
  termoLink: 'eventos-campo-termo',
  termoLinkEmpresa: 'eventos-campo-termo',
  assinarEmpresa: 'eventos-campo-termo',
}

/**
 * The CPF serves for matching in buscarPrestadores but is not part of what goes back.
 */
export interface PessoaDoCampo {
  id: string
  nome: string
  /**
   * The first of the person's functions, or empty when there is none.
   */
  funcao: string
  temRosto: boolean
}

/** O que se escolhe ao marcar uma noite pelo celular. */
export interface OpcoesDoCampo {
  casas: { id: string; nome: string; clienteId: string | null }[]
  /**
   * pessoas is the sum of the model's quantities: lines of 4 and 2 give 6.
   */
  modelos: (Pick<ModeloDeEquipe, 'id' | 'nome' | 'clienteId'> & { pessoas: number })[]
  /** As funções que cada contratante tem na tabela de preços; as de "" valem para todos. */
  funcoes: Record<string, string[]>
}

export interface ConviteDoCampo {
  orgId: string
  token: string
  empresa: string
  descricaoConvite: string
  evento: Pick<Evento, 'horaInicio' | 'horaFim' | 'horaChegada'>
  endereco: string
  /**
   * Already normalised by lerConvite: whatever the night holds other than 'disponibilidade'
   * arrives as 'confirmacao'.
   */
  modo: ModoDeConvite
}

/**
 * One type serves all the acts, which is why each field is optional: an act fills its own, and the
 * caller reads the one that matches what it asked for.
 */
export interface RespostaDoCampo {
  eventos?: EventoNoCampo[]
  evento?: EventoNoCampo
  /** O que aconteceu à equipe e quem salvou não pediu. */
  avisos?: string[]
  opcoes?: OpcoesDoCampo
  convite?: ConviteDoCampo
  prestadores?: PessoaDoCampo[]
  total?: number
  /**
   * From here down the fields come from agirNoTermo, whose result is returned unchanged.
   */
  termo?: TermoDoEvento
  linkEmpresaAte?: string | null
  token?: string
  validoAte?: string
}

type Meios = Pick<Contexto, 'banco' | 'ator'>

async function lerAgenda({ banco, ator }: Meios): Promise<RespostaDoCampo> {
  // The person's limits go into the query itself, next to the dates, so nights outside them are
  // not even read.
  const eventos = await banco.buscar<Evento>(`orgs/${ator.orgId}/eventos`, {
    filtros: [
      ['data', '>=', somarDias(hoje(), -DIAS_DE_ONTEM)],
      ['data', '<=', somarDias(hoje(), DIAS_A_FRENTE)],
      ...limitesDaPessoa('eventos', ator),
    ],
    ordem: [['data', 'asc']],
  })
  // The stored event is not sent as it is: each one is first reduced by eventoNoCampo.
  return { eventos: eventos.map(eventoNoCampo) }
}

async function lerOpcoes({ banco, ator }: Meios): Promise<RespostaDoCampo> {
  const raiz = `orgs/${ator.orgId}`
  // None of these reads depends on another, so they run together; if one fails, the whole answer
  // fails.
  const [casas, modelos, precos] = await Promise.all([
    banco.buscar<LocalDeEvento>(`${raiz}/eventos_locais`, { filtros: limitesDaPessoa('eventos_locais', ator) }),
    banco.buscar<ModeloDeEquipe>(`${raiz}/eventos_modelos`),
    banco.buscar<PrecoDeEvento>(`${raiz}/eventos_precos`),
  ])
  // Prices without a contratante need a text key, because the groups end up as keys of a plain
  // object. Several rows may name the same function, so the Set below keeps one of each: Garçom,
  // Garçom, Segurança becomes Garçom, Segurança.
  const porCliente = agruparPor(
    precos.filter(({ ativo }) => ativo),
    ({ clienteId }) => clienteId ?? '',
  )
  return {
    opcoes: {
      casas: casas
        .filter(({ status }) => status !== 'Inativo')
        .map(({ id: casaId, nome, clienteId }) => ({ id: casaId, nome, clienteId: clienteId ?? null }))
        .sort((a, b) => compararTexto(a.nome, b.nome)),
      modelos: modelos.map(({ id: modeloId, nome, clienteId, vagas: linhas }) => ({
        id: modeloId,
        nome,
        clienteId,
        pessoas: linhas.reduce((soma, { quantidade }) => soma + (quantidade || 0), 0),
      })),
      funcoes: Object.fromEntries(
        [...porCliente].map(([cliente, linhas]) => [cliente, [...new Set(linhas.map(linha => linha.funcao))]]),
      ),
    },
  }
}

async function buscarPrestadores({ banco, ator }: Meios, termo: string): Promise<RespostaDoCampo> {
  const todos = await banco.buscar<Prestador>(`orgs/${ator.orgId}/prestadores`)
  // At least three digits are needed to match by CPF. Without that rule a search for "ana" would
  // leave an empty string, which every CPF includes, and would bring everybody. Both sides are
  // reduced to digits, so "123.456" finds a CPF stored with or without dots.
  const cpf = soDigitos(termo)
  const achados = todos
    .filter(p => !p.juntadaEm && p.status !== 'Inativo')
    .filter(p => textoCasa(termo, p.nome) || (cpf.length > 2 && soDigitos(p.cpf ?? '').includes(cpf)))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  // total is counted before the cut: 42 matches give total 42 and 30 people, which lets the screen
  // say that the list is partial.
  return {
    total: achados.length,
    prestadores: achados.slice(0, PESSOAS_NA_BUSCA).map(p => ({
      id: p.id,
      nome: p.nome,
      funcao: p.funcoes?.[0] ?? '',
      temRosto: !!p.temBiometria,
    })),
  }
}

async function lerConvite({ banco, ator }: Meios, eventoId: string): Promise<RespostaDoCampo> {
  const raiz = `orgs/${ator.orgId}`
  // lerNoiteDaPessoa asks for a transaction, so one is opened just for this read.
  const evento = await banco.transacao(t => lerNoiteDaPessoa(t, ator, eventoId))
  const modo = evento.modoConvite === 'disponibilidade' ? 'disponibilidade' : 'confirmacao'
  // recusarSe receives either false or the sentence to refuse with, hence the condition joined to
  // the text by &&.
  recusarSe(evento.status === 'Cancelado' && 'Este evento foi cancelado.')
  // This link lets people take a place by themselves, so handing it out needs the same right as
  // choosing that mode in conferirModo.
  recusarSe(modo === 'confirmacao' && !abreAba(ator, 'eventos-campo-ordem-chegada') && PRECISA_DA_CENTRAL)
  if (!evento.conviteToken) throw recusa('Este evento ainda não tem um link de convite. Peça à central.')
  // Read only after all the refusals above, since the house and the layout just complete the text
  // of the invitation.
  const [casa, layout] = await Promise.all([
    banco.ler<LocalDeEvento>(`${raiz}/eventos_locais/${evento.localId}`),
    banco.ler(`${raiz}/config/layout`),
  ])
  const { horaInicio, horaFim, horaChegada, descricaoConvite = '', conviteToken } = evento
  return {
    convite: {
      orgId: ator.orgId,
      token: conviteToken,
      empresa: comPadroes(layout).nomeExibicao,
      descricaoConvite,
      evento: { horaInicio, horaFim, horaChegada },
      endereco: casa?.endereco ?? '',
      modo,
    },
  }
}

/** O convite por ordem de chegada só passa por quem pode abri-lo, ou quando a noite já era assim. */
function conferirModo(ator: Ator, modo: ModoDeConvite, era?: ModoDeConvite) {
  // On creation era is undefined, which differs from 'confirmacao', so the right is required. On
  // editing, a night that was already 'confirmacao' passes without it.
  recusarSe(
    modo === 'confirmacao' &&
      era !== 'confirmacao' &&
      !abreAba(ator, 'eventos-campo-ordem-chegada') &&
      PRECISA_DA_CENTRAL,
  )
}

/** O que o coordenador faz pelo celular, com o direito de cada aba e sem ver dinheiro. */
export default funcao({
  entrada: acao,
  // The first gate: opening any one of the app's tabs is enough to call the function. The right to
  // each act is checked in executar.
  quem: ator => abasDoAppDeEventos.some(({ key }) => abreAba(ator, key)),
  async executar(pedido, contexto): Promise<RespostaDoCampo> {
    const { banco } = contexto
    // A copy, so the flag reaches the checks and the functions that receive this ator without
    // altering the one in contexto.
    const ator: Ator = { ...contexto.ator, noAplicativo: true }
    const aba = ABA_DO_ATO[pedido.acao]
    // An act absent from ABA_DO_ATO passes here with no further check, so a new act that needs a
    // right must be added to that table. Reading the term is tested with abreAba, the acts in the
    // table with temAba.
    const pode = pedido.acao === 'termo' ? abreAba(ator, 'eventos-campo-termo') : !aba || temAba(ator, aba)
    if (!pode) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
    switch (pedido.acao) {
      case 'agenda':
        return lerAgenda(contexto)
      case 'opcoes':
        return lerOpcoes(contexto)
      case 'prestadores':
        return buscarPrestadores(contexto, pedido.termo)
      case 'linkConvite':
        return lerConvite(contexto, pedido.eventoId)
      case 'criarEvento': {
        // chave and acao are taken out so that noite holds nothing but data of the night.
        const { chave, acao: _, ...noite } = pedido
        conferirModo(ator, noite.modoConvite)
        return { avisos: await contexto.umaVez(chave, t => criarNoCampo(t, ator, noite)) }
      }
      case 'editarEvento': {
        const { eventoId, acao: _, ...noite } = pedido
        const avisos = await banco.transacao(async t => {
          // A night stored without a mode counts as 'confirmacao', the same reading lerConvite
          // makes.
          const { modoConvite: era = 'confirmacao' } = await lerNoiteDaPessoa(t, ator, eventoId)
          // A mode equal to the one on screen when the form opened was not changed by this person,
          // so it needs no right. Without aoAbrir the comparison is with undefined and the check
          // runs.
          if (noite.modoConvite !== noite.aoAbrir?.modoConvite) conferirModo(ator, noite.modoConvite, era)
          // Uses the same transaction as the check above, so the mode that was checked and the
          // night being edited belong to one reading.
          return editarNoCampo(t, ator, eventoId, noite)
        })
        return { avisos }
      }
      case 'escalarDisponivel':
      case 'descartarDisponivel': {
        const { eventoId, prestadorId } = pedido
        // The names the phone uses are translated to those of mudarEquipeDaNoite; only the
        // acceptance carries a motivo.
        const mudanca =
          pedido.acao === 'escalarDisponivel'
            ? { acao: 'aceitarDisponivel' as const, prestadorId, motivo: pedido.motivo }
            : { acao: 'descartarDisponivel' as const, prestadorId }
        return banco.transacao(async t => ({
          evento: eventoNoCampo(await mudarEquipeDaNoite(t, ator, eventoId, mudanca)),
        }))
      }
      // What is left are the acts of the term, all with an eventoId. An act added to the union
      // without its own case would land here and be answered as a reading of the term.
      default: {
        const { eventoId } = pedido
        return banco.transacao(async t => {
          // Signing does not return: it goes on to the 'ler' at the end, in the same transaction,
          // so the answer is the term as it stands after the signature.
          if (pedido.acao === 'assinarEmpresa') {
            const { nome, cargo, rubricaDataUrl: rubrica } = pedido
            await agirNoTermo(t, ator, eventoId, { acao: 'assinarPelaEmpresa', nome, cargo, rubrica }, 'tablet')
          }
          if (pedido.acao === 'termoLink') return agirNoTermo(t, ator, eventoId, { acao: 'linkDaCasa' })
          if (pedido.acao === 'termoLinkEmpresa') return agirNoTermo(t, ator, eventoId, { acao: 'linkDaEmpresa' })
          return agirNoTermo(t, ator, eventoId, { acao: 'ler' })
        })
      }
    }
  },
})
