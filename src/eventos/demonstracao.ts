/*
 * Generates the example documents for the events area, all dated relative to the `hoje` it
 * receives. Providers are built first, because faces, pending decisions and night rosters are
 * taken from that same list. Houses point to contractors, and nights point to houses, prices and
 * providers, so many records are picked by array position and the order of the tables matters.
 * Each record draws from a `criarSorteio` started with its own text, and the order of draws inside
 * a builder is part of the result. `parte.gerar` joins everything into one flat list.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { familiaDeExemplo } from '@/data/demonstracao/nomes'
import { cnpjDeExemplo, cpfDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mascaraCpf } from '@/data/texto/documento'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { ConjuntoDeLinks } from './links/conjuntoDeLinks'
import { instanteDaHora } from './noite/horasDaNoite'
import { separarValoresDoEvento } from './noite/valores'
import type { Escalado, Evento, LocalDeEvento, ModeloDeEquipe, PrecoDeEvento, Vaga } from './tipos'

/**
 * Dealt out in rotation by provider index: i = 7 gives 7 % 5 = 2, 'Recepcionista'. With 120
 * providers each row goes to 24 people, and 'Vigilante' appears in three rows, so 72 people have
 * it.
 */
const FUNCOES = [
  ['Vigilante'],
  ['Segurança', 'Vigilante'],
  ['Recepcionista'],
  ['Vigilante', 'Brigadista'],
  ['Orientador'],
]
const QUANTOS_PRESTADORES = 120

/** Quem trabalha por evento: os vigilantes entre eles também têm carteira que vence. */
function prestadoresDeExemplo(hoje: string): Prestador[] {
  return Array.from({ length: QUANTOS_PRESTADORES }, (_, i) => {
    // Padding covers two digits: the first id is `prestador-01` and the last is `prestador-120`.
    const id = `prestador-${String(i + 1).padStart(2, '0')}`
    const sorteio = criarSorteio(id)
    const funcoes = FUNCOES[i % FUNCOES.length]!
    const nome = familiaDeExemplo(sorteio, sorteio.um(['M', 'F'])).nome
    const cpf = cpfDeExemplo(sorteio)
    // About one in ten is inactive, and `noiteDeExemplo` leaves those out of its rosters.
    const status = sorteio.chance(0.9) ? 'Ativo' : 'Inativo'
    // For anyone without 'Vigilante' this is `false`, and spreading `false` adds no fields. Both
    // dates fall at least 31 days ahead, so no licence here is already expired; the refresher
    // course gets a shorter limit of 120 days about one time in five.
    const carteiras = funcoes.includes('Vigilante') && {
      cnvNumero: sorteio.digitos(8),
      cnvValidade: somarDias(hoje, sorteio.inteiro(31, 1500)),
      reciclagemValidade: somarDias(hoje, sorteio.inteiro(31, sorteio.chance(0.8) ? 600 : 120)),
    }
    const telefone = telefoneDeExemplo(sorteio)
    // The Pix key reuses values already drawn, so it matches the record: i = 3 gets the phone, i =
    // 4 the CPF, and i = 11 no key at all.
    return {
      id,
      nome,
      cpf,
      funcoes,
      status,
      ...carteiras,
      telefone,
      dataNascimento: somarDias(hoje, -sorteio.inteiro(19 * 365, 58 * 365)),
      diariaPadraoCentavos: sorteio.um([13000, 15000, 16000]),
      // Um em doze ainda não disse para onde vai o dinheiro.
      ...(i % 12 !== 11 && (i % 3 ? { pixTipo: 'cpf', pixChave: cpf } : { pixTipo: 'celular', pixChave: telefone })),
    }
  })
}

/** Poucos ainda não têm rosto; o de um deles foi refeito no aplicativo e não vale na porta. */
function rostoDeExemplo({ id, nome }: Prestador, i: number): DocumentoDeExemplo[] {
  // Skips indexes 10, 21, 32 and so on up to 109, ten people of the 120. The empty list vanishes
  // in the `flatMap` of `gerar`.
  if (i % 11 === 10) return []
  const rosto = { funcionarioId: id, nome, descriptor: descritorDeExemplo(id), fotoUrl: null }
  // The valid face is stored under `rosto-` plus the provider's id. For i = 4, `prestador-05`, a
  // second one goes under the bare id, with another descriptor and `ativo: false`; the later
  // `descriptor` key overrides the one spread from `rosto`.
  return [
    documento('prestadores', { id, temBiometria: true }),
    documento('biometria_eventos', { id: `rosto-${id}`, ...rosto, ativo: true }),
    ...(i === 4
      ? [
          documento('biometria_eventos', {
            id,
            ...rosto,
            descriptor: descritorDeExemplo(`${id} refeito`),
            ativo: false,
          }),
        ]
      : []),
  ]
}

/** O que espera decisão: uma troca pedida pelo link, um cadastro barrado e uma ficha repetida. */
function pendenciasDeExemplo(hoje: string, [ana, , caio]: readonly Prestador[]): DocumentoDeExemplo[] {
  // Counts days back from `hoje`, so `em(1)` is yesterday at 10:20. The parameters pick the first
  // and third providers, `prestador-01` and `prestador-03`.
  const em = (dias: number) => paraISO(instanteDaHora(somarDias(hoje, -dias), '10:20'))
  const sorteio = criarSorteio('pendências')
  // Drawn once and kept, because the blocked registration shows this CPF masked, again in full
  // inside `pendente`, and once more as the Pix key.
  const cpf = cpfDeExemplo(sorteio)
  const barrado = familiaDeExemplo(sorteio, 'M').nome
  // The repeated record spreads `caio` first and then replaces id, CPF, Pix key and status; in the
  // other order the original values would win. In the blocked registration, 0.372 is both the
  // stored `distancia` and the value given to `descritorDeExemplo` along with caio's own
  // descriptor, so the two agree.
  return [
    documento('prestadores', {
      id: ana!.id,
      alteracaoPendente: { pixTipo: 'celular', pixChave: telefoneDeExemplo(sorteio), em: em(1) },
    }),
    documento('prestadores', {
      ...caio!,
      id: 'prestador-repetido',
      cpf: '',
      provisorio: true,
      pixChave: '',
      status: 'Ativo',
    }),
    documento('cadastro_bloqueios', {
      id: 'bloqueio-1',
      em: em(1),
      nome: barrado,
      cpfMascarado: mascaraCpf(cpf),
      telefone: telefoneDeExemplo(sorteio),
      distancia: 0.372,
      matchNome: caio!.nome,
      temCadastro: true,
      pendente: {
        nome: barrado,
        cpf,
        telefone: '',
        funcoes: ['Recepcionista'],
        pixTipo: 'cpf',
        pixChave: cpf,
        consentimentoEm: em(1),
        descriptor: descritorDeExemplo('barrado', descritorDeExemplo(caio!.id), 0.372),
      },
    }),
    documento('cadastro_bloqueios', {
      id: 'bloqueio-2',
      em: em(9),
      nome: familiaDeExemplo(sorteio, 'F').nome,
      cpfMascarado: mascaraCpf(cpfDeExemplo(sorteio)),
      decisao: 'recusado',
      decididoPor: 'Operação',
      decididoEm: em(8),
      pendente: null,
      temCadastro: false,
    }),
    documento('config', {
      id: 'eventos_links',
      cadastro: linkDeExemplo('cadastro', em(60)),
      atualizacao: linkDeExemplo('atualizacao', em(60)),
    }),
  ]
}

/**
 * The current token also appears in the single history entry, so the link's creation can be
 * matched to `atual`.
 */
function linkDeExemplo(tipo: string, em: string): ConjuntoDeLinks {
  const atual = criarSorteio(`link de ${tipo}`).digitos(40)
  const criou = { acao: 'criou' as const, token: atual, em, por: 'demo', porNome: 'Operação', motivo: 'Começo do uso' }
  return { atual, outros: [], revogados: [], historico: [criou], ligado: true }
}

/** O primeiro também contrata postos: é o mesmo cliente, com o mesmo nome. */
const NOMES_DOS_CONTRATANTES = ['Shopping Baía Azul S.A.', 'Produtora Sete Ondas', 'Clube Atlântico', 'Feiras do Porto']

/**
 * The fourth contractor is the inactive one. `casas` picks its client with `i % 3`, so no house
 * belongs to it.
 */
const contratantes: ClienteDeEvento[] = NOMES_DOS_CONTRATANTES.map((nome, i) => {
  const sorteio = criarSorteio(nome)
  const telefone = telefoneDeExemplo(sorteio)
  return {
    id: `contratante-${i + 1}`,
    nome,
    cnpj: cnpjDeExemplo(sorteio),
    contatoNome: familiaDeExemplo(sorteio, 'F').nome,
    telefone,
    email: `eventos@contratante${i + 1}.example.com`,
    observacoes: '',
    status: i === 3 ? 'Inativo' : 'Ativo',
    envioDaFatura: i === 0 ? 'fatura_e_termo' : null,
    contatos: [],
  }
})

/**
 * Position matters: index 6 becomes the inactive house and index 7 the one without a fence. Nights
 * use only the first six, so neither of those two hosts one.
 */
const CASAS = [
  ['Armazém da Orla', 'Avenida do Cais, 100'],
  ['Terraço 22', 'Rua do Mirante Velho, 22'],
  ['Arena Lagoa', 'Avenida da Lagoa, 1450'],
  ['Salão Imperial', 'Praça do Imperador, 8'],
  ['Píer Sul', 'Rua dos Estaleiros, 310'],
  ['Galpão das Artes', 'Rua dos Artesãos, 57'],
  ['Quadra do Morro', 'Ladeira da Quadra, 19'],
  ['Pavilhão 3', 'Avenida das Feiras, 2003'],
] as const

const casas: LocalDeEvento[] = CASAS.map(([nome, endereco], i) => {
  const sorteio = criarSorteio(nome)
  // Rotates through the first three contractors: houses 1, 4 and 7 belong to `contratante-1`.
  const { id: clienteId, nome: clienteNome } = contratantes[i % 3]!
  return {
    id: `casa-${i + 1}`,
    nome,
    endereco: `${endereco} — Rio de Janeiro`,
    clienteId,
    clienteNome,
    contatoNome: familiaDeExemplo(sorteio, 'M').nome,
    contatoTelefone: telefoneDeExemplo(sorteio),
    // A última ainda não tem cerca.
    geo: i === 7 ? null : { lat: -22.9 - i * 0.011, lng: -43.18 - i * 0.017, raioM: 120, bloquearFora: i % 2 === 0 },
    status: i === 6 ? 'Inativo' : 'Ativo',
  }
})

/**
 * Fills in the common defaults; `mais` is spread last, so a row can override any of them.
 */
const preco = (
  id: number,
  funcao: string,
  diariaCentavos: number,
  cobradoCentavos: number,
  mais: Partial<PrecoDeEvento> = {},
): PrecoDeEvento => ({
  id: `preco-${id}`,
  funcao,
  rotulo: '',
  diariaCentavos,
  cobradoCentavos,
  refeicaoCentavos: 2000,
  comissaoCentavos: 0,
  clienteId: null,
  ativo: true,
  ...mais,
})

/**
 * Other code takes rows by position: 0, 3 and 4 for ordinary slots and 5 for the price specific to
 * `contratante-1`. Add new rows at the end, or those picks shift.
 */
const precos: PrecoDeEvento[] = [
  preco(1, 'Vigilante', 18000, 29000),
  preco(2, 'Vigilante', 24000, 38000, { rotulo: 'chefe de equipe', comissaoCentavos: 1000 }),
  preco(3, 'Segurança', 15000, 24000),
  preco(4, 'Recepcionista', 13000, 21000),
  preco(5, 'Orientador', 12000, 19000),
  preco(6, 'Vigilante', 18000, 27000, { clienteId: 'contratante-1' }),
  preco(7, 'Brigadista', 20000, 20500, { ativo: false }),
]

/**
 * Copies only the function and the amounts, leaving out price fields such as `id`, `clienteId` and
 * `ativo`.
 */
const vagaDe = ({ funcao, diariaCentavos, cobradoCentavos, refeicaoCentavos, comissaoCentavos }: PrecoDeEvento) => ({
  funcao,
  diariaCentavos,
  cobradoCentavos,
  refeicaoCentavos,
  comissaoCentavos,
})

const doModelo = [
  { ...vagaDe(precos[0]!), quantidade: 4 },
  { ...vagaDe(precos[3]!), quantidade: 2 },
]

/**
 * Quantities and amounts are kept apart: `vagas` has function and quantity, while `valores.vagas`
 * has the money with `i` as the position of its slot. Here i = 0 is the four 'Vigilante' and i = 1
 * the two 'Recepcionista', so both lists must keep the same order.
 */
const modelo: ModeloDeEquipe = {
  id: 'modelo-1',
  nome: 'Equipe padrão de sábado',
  clienteId: null,
  localId: null,
  vagas: doModelo.map(({ funcao, quantidade }) => ({ funcao, quantidade })),
  materiais: [],
  valores: { vagas: doModelo.map(({ quantidade, ...valores }, i) => ({ i, ...valores })), materiais: [] },
  horaInicio: '21:00',
  horaFim: '05:00',
  horaChegada: '20:00',
  horaLiberaSaida: null,
}

const PRIMEIRA_NOITE = -45
const ULTIMA_NOITE = 14
/** Dia, a contar de hoje → o que houve com a noite. */
const CANCELADAS: ReadonlySet<number> = new Set([-30, -9, 5])
/**
 * A past night left unclosed: it is excluded from `encerrado` below and so keeps the status
 * 'Confirmado'.
 */
const ESQUECIDA_ABERTA = -2

/** Uma noite por dia, das que já foram cobradas às que ainda procuram gente. */
function noiteDeExemplo(hoje: string, dia: number, pessoas: readonly Prestador[]): Evento {
  const sorteio = criarSorteio(`noite ${dia}`)
  const data = somarDias(hoje, dia)
  // The 48 keeps the index from going negative, since a JavaScript remainder takes the sign of the
  // dividend. Day -45 gives 3 % 6 = 3, `casa-4`; day 0 gives `casa-1`.
  const casa = casas[(dia + 48) % 6]!
  // Houses of `contratante-1` use that client's own price, 27000 charged instead of 29000; the
  // rest use the general one.
  const vagas: Vaga[] = [
    { ...vagaDe(precos[casa.clienteId === 'contratante-1' ? 5 : 0]!), quantidade: sorteio.inteiro(3, 6) },
    { ...vagaDe(precos[3]!), quantidade: sorteio.inteiro(1, 2) },
    { ...vagaDe(precos[4]!), quantidade: sorteio.inteiro(1, 3) },
  ]
  // Day -45 becomes `noite-01`, today `noite-46` and day 14 `noite-60`.
  const id = `noite-${String(dia - PRIMEIRA_NOITE + 1).padStart(2, '0')}`
  const noDia = (antes: number, hora: string) => paraISO(instanteDaHora(somarDias(data, -antes), hora))
  // Para as noites distantes também já se convidou.
  const convidadoEm = noDia(Math.max(6, dia + 2), '14:00')
  // Falls one day after the invitation. For day 14 it is 15 days before the night, which is
  // yesterday, so an answer is never dated in the future; for nearer nights the minimum of 5 days
  // applies.
  const respondidoEm = noDia(Math.max(5, dia + 1), '09:30')
  const jaRespondeu = dia <= 2
  const escalados = vagas.flatMap((vaga, linha): Escalado[] => {
    const daFuncao = pessoas.filter(p => p.status === 'Ativo' && p.funcoes?.includes(vaga.funcao))
    const comecaEm = (dia * 7 + linha * 3 + 700) % daFuncao.length
    // As noites mais distantes ainda têm vagas abertas.
    const quantas = Math.max(1, vaga.quantidade - (dia > 3 ? sorteio.inteiro(0, 2) : 0))
    // Takes consecutive people and wraps at the end of the list. The three functions used here
    // never occur together in a row of `FUNCOES`, so different slots of a night draw from separate
    // groups.
    return Array.from({ length: quantas }, (_, i) => {
      const { id: prestadorId, nome } = daFuncao[(comecaEm + i) % daFuncao.length]!
      // Up to day 2 everyone is confirmed. Beyond that, half are confirmed, and 15% of the
      // remainder refuse, about 7.5% overall; the others are still only invited and get no answer
      // date.
      const confirmacao =
        jaRespondeu || sorteio.chance(0.5) ? 'confirmado' : sorteio.chance(0.15) ? 'recusado' : 'convidado'
      return {
        prestadorId,
        nome,
        funcao: vaga.funcao,
        diariaCentavos: vaga.diariaCentavos!,
        confirmacao,
        convidadoEm,
        ...(confirmacao !== 'convidado' && { respondidoEm, viaLink: true }),
        ...(confirmacao === 'recusado' && { motivoRecusa: 'Já tenho outro trabalho' }),
      }
    })
  })
  const cancelado = CANCELADAS.has(dia)
  const encerrado = dia < 0 && !cancelado && dia !== ESQUECIDA_ABERTA
  // The night ends at 05:00 on the following calendar day, hence the extra day for the closing
  // time.
  const fim = paraISO(instanteDaHora(somarDias(data, 1), '06:10'))
  // The status tests run in order, so cancellation wins: day 5 is 'Cancelado', not 'Planejado'.
  // Its cancellation is dated `dia + 1` = 6 days before the night, which is yesterday; for past
  // nights it is the day before the event.
  return {
    id,
    nome: dia % 3 ? '' : sorteio.um(['Baile da Lua', 'Festival da Orla', 'Formatura', 'Noite do Samba']),
    localId: casa.id,
    localNome: casa.nome,
    clienteId: casa.clienteId,
    data,
    horaChegada: '20:00',
    horaInicio: '21:00',
    horaFim: '05:00',
    horaLiberaSaida: '04:30',
    modoConvite: dia % 4 ? 'confirmacao' : 'disponibilidade',
    vagas,
    escalados,
    disponiveis: [],
    materiais: dia % 5 ? [] : [{ descricao: 'Rádio comunicador', quantidade: 6, custoUnitCentavos: 1500 }],
    observacoes: '',
    descricaoConvite: 'Traje: calça e camisa pretas.',
    status: cancelado ? 'Cancelado' : encerrado ? 'Encerrado' : dia <= 2 ? 'Confirmado' : 'Planejado',
    conviteToken: `exemplo${sorteio.digitos(17)}`,
    campoHistorico: [],
    ...(cancelado && {
      canceladoEm: noDia(Math.max(1, dia + 1), '11:00'),
      canceladoPorNome: 'Operação',
      canceladoMotivo: 'A casa desmarcou',
    }),
    ...(encerrado && {
      encerradoEm: fim,
      encerradoPor: 'central' as const,
      encerradoPorNome: 'Operação',
      encerradoMotivo: 'Noite concluída',
      encerradoSemCheckout: 0,
    }),
  }
}

export const parte: ParteDaDemonstracao = {
  gerar(hoje) {
    const prestadores = prestadoresDeExemplo(hoje)
    // Both ends are included: 14 + 45 + 1 = 60 days.
    const dias = Array.from({ length: ULTIMA_NOITE - PRIMEIRA_NOITE + 1 }, (_, i) => PRIMEIRA_NOITE + i)
    return [
      ...prestadores.map(p => documento('prestadores', p)),
      ...prestadores.flatMap(rostoDeExemplo),
      ...pendenciasDeExemplo(hoje, prestadores),
      ...contratantes.map(c => documento('eventos_clientes', c)),
      ...casas.map(c => documento('eventos_locais', c)),
      ...precos.map(p => documento('eventos_precos', p)),
      documento('eventos_modelos', modelo),
      ...dias.flatMap(dia => {
        // Amounts leave the event and go to a separate document with the same id. `id`, `localId`
        // and `data` come after the spread, so they match the event whatever `valores` holds.
        const { evento, valores } = separarValoresDoEvento(noiteDeExemplo(hoje, dia, prestadores))
        const { id, localId, data } = evento
        return [documento('eventos', evento), documento('eventos_valores', { ...valores!, id, localId, data })]
      }),
    ]
  },
}
