/*
 * Generates the example requests from records that other parts have already put in the collection,
 * which is why `parte` declares what it depends on. pedidosDeExemplo joins the fixed open list to
 * a computed set of closed ones, picks a person, a day and answers for each by its position, and
 * hands the new request to `andar`, which replays the steps up to the wanted state. Nothing is
 * random, so the same day and records give the same choices. Two counters, for photos and for
 * texts per type, run across the list, so its order matters.
 */
import type { PosseGuardada } from '@/almoxarifado/saldos/posseGuardada'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, mesAnterior, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao } from '@/escalas/tipos'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { idDoMaterial } from '../materiais/materiaisDaPessoa'
import { comPasso, somarDiasUteis } from './andamento'
import { PEDIDOS_POR_TIPO } from './especies'
import {
  type AnexoDoPedido,
  COLECAO_PORTAL_PEDIDOS,
  type ESTADOS_ABERTOS,
  type EstadoDoPedidoDoPortal,
  type PassoDoPedido,
  type PedidoDoPortal,
  TIPOS_DE_PEDIDO,
  type TipoDePedidoDoPortal,
} from './tipos'

/**
 * Added to the ten open ones, this makes sixty requests.
 */
const ENCERRADOS = 50
/** De cada quantos, um é de quem entra no portal. */
const DELA_A_CADA = 8
/**
 * Each of these types appears once among the open requests, which gives the two photos.
 */
const COM_FOTO: ReadonlySet<TipoDePedidoDoPortal> = new Set(['ponto_esquecido', 'uniforme_troca'])

interface EmAberto {
  tipo: TipoDePedidoDoPortal
  estado: (typeof ESTADOS_ABERTOS)[number]
  haDias: number
  /** O único que passou do prazo. */
  atrasado?: true
}

/**
 * Apart from the overdue one, no entry is older in days than its type's `prazoDias`, so its
 * deadline can't fall before today. Keep this when adding entries, or a second request becomes
 * overdue.
 */
const EM_ABERTO: readonly EmAberto[] = [
  { tipo: 'perda_do_celular', estado: 'enviado', haDias: 1 },
  { tipo: 'duvida', estado: 'em_analise', haDias: 5, atrasado: true },
  { tipo: 'ponto_esquecido', estado: 'enviado', haDias: 1 },
  { tipo: 'vale_cartao', estado: 'recebido', haDias: 1 },
  { tipo: 'documento', estado: 'recebido', haDias: 2 },
  { tipo: 'uniforme_troca', estado: 'em_analise', haDias: 2 },
  { tipo: 'conferencia_material', estado: 'enviado', haDias: 1 },
  { tipo: 'material_perda', estado: 'em_analise', haDias: 2 },
  { tipo: 'pagamento', estado: 'devolvido', haDias: 2 },
  { tipo: 'duvida', estado: 'enviado', haDias: 1 },
]
/** Quase todos se atendem. */
const DESFECHOS = ['resolvido', 'resolvido', 'resolvido', 'recusado', 'cancelado'] as const

/**
 * Keys and option ids must be those declared in PEDIDOS_POR_TIPO: these answers go straight into
 * `dados`, without passing through validarDadosDoPedido.
 */
type Respostas = Record<string, string>

/** O que se escreve em cada tipo de pedido, um dia antes de o mandar. */
const ESCRITOS: Readonly<
  Record<Exclude<TipoDePedidoDoPortal, 'conferencia_material'>, (vespera: Dia) => readonly Respostas[]>
> = {
  duvida: () => [
    { assunto: 'ferias', texto: 'Posso dividir as minhas férias em duas partes?' },
    { assunto: 'beneficio', texto: 'Mudei de casa. O que preciso entregar para trocar o vale-transporte?' },
    { assunto: 'escala', texto: 'Estou na escala do domingo, mas combinei folga com o supervisor.' },
    { assunto: 'documento', texto: 'Renovei a minha habilitação. Preciso levar o papel aí?' },
  ],
  // Going back ten days before taking the previous month skips a month that may not be paid yet.
  // From 2027-01-03 it reaches 2026-12-24 and gives 2026-11; from 2027-01-15 it reaches 2027-01-05
  // and gives 2026-12.
  pagamento: vespera => {
    // O último que já caiu na conta.
    const mes = mesAnterior(somarDias(vespera, -10).slice(0, 7))
    return [
      { mes, problema: 'hora_extra', texto: 'Cobri um colega no dia 14 e as horas não vieram.' },
      { mes, problema: 'desconto', texto: 'Tem um desconto de plano que eu não pedi.' },
      { mes, problema: 'a_menos', texto: 'O adicional noturno veio menor do que no outro mês.' },
    ]
  },
  ponto_esquecido: vespera => [
    { dia: vespera, horarios: '06:00', texto: 'O relógio do posto estava sem luz quando cheguei.' },
    { dia: vespera, horarios: '10:00, 11:00', texto: 'Saí para almoçar com pressa e não bati.' },
  ],
  vale_cartao: () => [
    { vale: 'VT', problema: 'nao_passa', texto: 'A roleta dá cartão inválido desde segunda-feira.' },
    { vale: 'VR', problema: 'sem_saldo', texto: 'O saldo do mês ainda não entrou.' },
  ],
  documento: () => [
    { qual: 'vinculo', texto: 'Preciso da declaração para matricular o meu filho.' },
    { qual: 'rendimentos', texto: 'É para o financiamento da casa.' },
  ],
  uniforme_troca: () => [
    { item: 'Bota de segurança', motivo: 'gasto', tamanho: '41', texto: 'A sola abriu do lado direito.' },
    { item: 'Camisa de manga curta', motivo: 'tamanho', tamanho: 'GG', texto: 'Veio apertada.' },
  ],
  material_perda: vespera => [
    { item: 'Rádio do posto', dia: vespera, texto: 'Ficou no ônibus na volta do trabalho.' },
    { item: 'Lanterna', dia: vespera, texto: 'Caiu na caixa de esgoto durante a ronda.' },
  ],
  perda_do_celular: () => [
    { texto: 'Levaram o meu celular no trem.' },
    { texto: 'Esqueci o celular no carro de aplicativo, e ninguém atende.' },
  ],
}

/**
 * The event, the answer to the person and, for a refusal, the reason. A state missing here has no
 * decision step, and `andar` stops before it.
 */
const DECISOES: Readonly<Partial<Record<EstadoDoPedidoDoPortal, [PassoDoPedido['evento'], string, string?]>>> = {
  devolvido: ['devolveu', 'Conte um pouco mais: em que dia foi, e quem estava com você?'],
  resolvido: ['resolveu', 'Está resolvido. Se ainda faltar alguma coisa, abra o pedido de novo.'],
  recusado: ['recusou', 'Desta vez não deu para atender.', 'Não deu para confirmar com o posto.'],
}

const PESSOA = { lado: 'pessoa' as const }
const { rh } = QUEM_ENTRA
const DO_RH = { lado: 'empresa' as const, porUid: rh.uid, porNome: rh.nome }

/** O que já se fez do pedido, um passo a cada hora. */
function andar(novo: PedidoDoPortal, estado: EstadoDoPedidoDoPortal, dia: Dia): PedidoDoPortal {
  // Steps start at 10:20, after creation, which stays between 09:00 and 09:59, so the timeline
  // remains in order.
  const as = (hora: number) => paraISO(`${dia}T${String(hora).padStart(2, '0')}:20`)
  if (estado === 'enviado') return novo
  // The person cancels straight from the sent state, so the company's steps don't appear.
  if (estado === 'cancelado')
    return comPasso(novo, { ...PESSOA, evento: 'cancelou' }, as(12), { estado, decididoEm: as(12) })
  // From here the states build on each other: seen, then taken on, then decided. Each returns
  // early when it is the one wanted.
  const visto = comPasso(novo, { ...DO_RH, evento: 'viu' }, as(10), { estado: 'recebido' })
  if (estado === 'recebido') return visto
  const comAlguem = comPasso(visto, { ...DO_RH, evento: 'assumiu' }, as(11), {
    estado: 'em_analise',
    responsavelUid: rh.uid,
    responsavelNome: rh.nome,
  })
  const decisao = DECISOES[estado]
  if (!decisao) return comAlguem
  const [evento, texto, motivo] = decisao
  // The timeline shows answer and reason together, separated by a blank line; the request keeps
  // them in separate fields.
  const passo = { ...DO_RH, evento, texto: [texto, motivo].filter(Boolean).join('\n\n') }
  // A returned request isn't closed: it gets `paradoDesde`, from which prazoDepoisDaEspera counts
  // the wait, and no decision date.
  return comPasso(comAlguem, passo, as(15), {
    estado,
    ...(estado === 'devolvido'
      ? { paradoDesde: dia }
      : { resposta: texto, motivo: motivo ?? null, decididoEm: as(15) }),
  })
}

function pedidosDeExemplo(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
  // Someone with more than one posting keeps the last in the list.
  const lotacoes = new Map(acervo<Lotacao>('escalas').map(lotacao => [lotacao.funcionarioId, lotacao]))
  const acessos = acervo<PessoaDoPortal & { id: string }>('portal_pessoas')
  const comAcesso = (situacao: string) => acessos.filter(um => um.situacao === situacao).map(({ id }) => id)
  // The portal's example person is left out because that person gets requests by turn, below.
  const ativas = comAcesso('ativo').filter(id => id !== QUEM_ENTRA.portal.funcionarioId)
  const bloqueadas = comAcesso('revogado')
  // Just what a person with a known record still holds; empty balances and other destinations are
  // discarded.
  const posses = acervo<PosseGuardada>('almox_posses').flatMap(({ destino, posses: dela }) =>
    destino.tipo === 'pessoa' && fichas.has(destino.funcionarioId)
      ? dela.filter(({ comEle }) => comEle > 0).map(posse => ({ posse, funcionarioId: destino.funcionarioId }))
      : [],
  )
  let fotos = 0
  const vezes = new Map<TipoDePedidoDoPortal, number>()
  // Types and outcomes cycle separately, so the same type meets different outcomes. Ages run from
  // 5 to 84 days without repeating: index 11 gives 82, and index 12 wraps round to 9.
  const encerrados = Array.from({ length: ENCERRADOS }, (_, i) => ({
    tipo: TIPOS_DE_PEDIDO[i % TIPOS_DE_PEDIDO.length]!,
    estado: DESFECHOS[i % DESFECHOS.length]!,
    haDias: 5 + ((i * 7) % 80),
  }))

  // Nenhum é de hoje, para não tomar o número de um que se faça agora.
  return [...EM_ABERTO, ...encerrados].map(({ tipo, estado, haDias, ...resto }, i) => {
    // Works because the open entries come first in the joined list.
    const aberto = i < EM_ABERTO.length
    const { prazoDias } = PEDIDOS_POR_TIPO[tipo]
    let dia = somarDias(hoje, -haDias)
    // Moves the day back until the deadline is truly past, since weekends can stretch it. With
    // Monday to Friday as working days, on Monday 2027-03-01 five days back is 24 February, and
    // three working days end on 1 March itself. One more day back ends on 26 February, and the
    // loop stops.
    while ('atrasado' in resto && somarDiasUteis(dia, prazoDias) >= hoje) dia = somarDias(dia, -1)
    // Counts per type, so the two open questions get the first two texts and not the same one.
    const vez = vezes.get(tipo) ?? 0
    vezes.set(tipo, vez + 1)
    // With no holdings the index is 0, nothing is found, and `posse` stays undefined.
    const { posse, funcionarioId: deQuemTem } = posses[(i * 5) % Math.max(1, posses.length)] ?? {}
    const material = tipo === 'conferencia_material' && posse ? idDoMaterial(posse) : ''
    const daVez = i % DELA_A_CADA === 0 && tipo !== 'perda_do_celular'
    // The owner must fit the story: a material check belongs to whoever holds the item, and a lost
    // phone to someone whose access was revoked, matching the `bloqueio` step below. Every eighth
    // of the rest goes to the portal's example person, as happens with the returned payment at
    // index 8.
    const funcionarioId = material
      ? deQuemTem!
      : tipo === 'perda_do_celular'
        ? bloqueadas[i % bloqueadas.length]!
        : daVez
          ? QUEM_ENTRA.portal.funcionarioId
          : ativas[(i * 11) % ativas.length]!
    const ficha = fichas.get(funcionarioId)!
    // Answers are written as of the day before, so the dates in them precede the request.
    const escritos = tipo === 'conferencia_material' ? [] : ESCRITOS[tipo](somarDias(dia, -1))
    // The day without its century or hyphens, then the position in base 36. The third entry, on
    // 2027-01-03, is 270103-3, and the tenth ends in A. The position keeps numbers distinct even
    // on the same day.
    const protocolo = `${dia.slice(2).replaceAll('-', '')}-${(i + 1).toString(36).toUpperCase()}`
    const criadoEm = paraISO(`${dia}T09:${String(i % 60).padStart(2, '0')}`)
    const comFoto = COM_FOTO.has(tipo) && aberto && fotos < 2
    const caminho = `orgs/${ambiente}/portal/exemplo-${protocolo}.png`
    const bytes = comFoto ? fotoDeExemplo(protocolo) : new Uint8Array()
    if (comFoto) fotos++
    // Built for each request but used just when there is a photo, which is why empty bytes do no
    // harm.
    const anexo: AnexoDoPedido = {
      id: `foto-${protocolo}`,
      nome: 'foto.png',
      tipo: 'image/png',
      bytes: bytes.length,
      lado: 'pessoa',
      em: criadoEm,
      caminho,
    }
    // Starts as sent and open whatever the final state, because `andar` derives the rest through
    // comPasso.
    const novo: PedidoDoPortal = {
      id: protocolo,
      funcionarioId,
      funcionarioNome: ficha.nome,
      ...(ficha.cargo && { funcao: ficha.cargo }),
      ...(lotacoes.has(funcionarioId) && { postoNome: lotacoes.get(funcionarioId)!.postoNome }),
      tipo,
      estado: 'enviado',
      aberto: true,
      urgente: tipo === 'perda_do_celular',
      dados: material ? { material, confere: i % 2 ? 'sim' : 'nao' } : escritos[vez % escritos.length]!,
      ...(material && { nomes: { [material]: posse!.itemNome ?? 'Material' } }),
      protocolo,
      prazoEm: somarDiasUteis(dia, prazoDias),
      criadoEm,
      reaberturas: 0,
      linha: [
        { ...PESSOA, evento: 'criou', em: criadoEm },
        ...(tipo === 'perda_do_celular'
          ? [{ lado: 'sistema' as const, evento: 'bloqueio' as const, em: criadoEm }]
          : []),
      ],
      anexos: comFoto ? [anexo] : [],
    }
    const registro = documento(COLECAO_PORTAL_PEDIDOS, andar(novo, estado, dia))
    // The file goes with the record under the same path that the attachment names, so the photo
    // can be found.
    return comFoto ? { ...registro, arquivo: { caminho, bytes } } : registro
  })
}

/** Todos os tipos e todos os estados; o setor está em dia, menos com um. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['portal/acessos', 'almoxarifado/saldos'],
  gerar: pedidosDeExemplo,
}
