/*
 * Turns a fixed table of twelve example clients into client records, their contacts and the posts
 * they hire. Names, districts, towns and teams come from the table, while streets, numbers,
 * documents and phones are drawn from a generator created with the client id. Ids come from
 * positions, and those ids tie contacts and posts to their client. The posts, with their planned
 * lines, are what the example staff is later built on.
 */
import { cepDeExemplo, ruaDeExemplo } from '@/data/demonstracao/lugares'
import { familiaDeExemplo } from '@/data/demonstracao/nomes'
import { cnpjDeExemplo, cpfDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { LinhaPrevista, Posto } from '@/escalas/tipos'
import type { Cliente, ContatosDoCliente, TipoDeTomador } from '../tipos'

/**
 * Two people per line unless told otherwise. The horario text is derived from the two times,
 * '07:00 às 19:00', so it cannot disagree with them.
 */
const linha = (funcao: string, escala: string, horaInicio: string, horaFim: string, quantidade = 2): LinhaPrevista => ({
  funcao,
  quantidade,
  escala,
  horaInicio,
  horaFim,
  horario: `${horaInicio} às ${horaFim}`,
})

/**
 * Covers the full 24 hours with two 12-hour lines, which at the default quantity makes four
 * places.
 */
const diaENoite = (funcao: string) => [
  linha(funcao, '12x36', '07:00', '19:00'),
  linha(funcao, '12x36', '19:00', '07:00'),
]

/**
 * The escala of these lines also decides whether a post closes on holidays, so changing one here
 * affects more than the hours. The lines are shared by many posts and must be copied before their
 * quantity is altered.
 */
const EQUIPES = {
  vigilancia: diaENoite('Vigilante'),
  vigilanciaDeDia: [linha('Vigilante', '12x36', '07:00', '19:00')],
  vigilanciaDeNoite: [linha('Vigilante', '12x36', '19:00', '07:00')],
  vigias: diaENoite('Vigia'),
  portaria: diaENoite('Porteiro'),
  acesso: [linha('Controlador de Acesso', '12x36', '06:00', '18:00')],
  brigada: diaENoite('Bombeiro Civil'),
  recepcao: [linha('Recepcionista', '5x2', '08:00', '17:48')],
  limpeza: [linha('Auxiliar de Serviços Gerais (ASG)', '6x1', '06:00', '14:20')],
  limpezaNoturna: [linha('Auxiliar de Serviços Gerais (ASG)', '6x1', '14:00', '22:20')],
}

/** Nome do posto, a equipe contratada e quantas vezes ela se repete. */
type PostoDoCliente = [nome: string, equipe: keyof typeof EQUIPES, vezes?: number]

interface ClienteDeExemplo {
  nome: string
  /**
   * Goes into the e-mail addresses, so it must be lower-case, without spaces or accents, and
   * differ between clients.
   */
  curto: string
  tomador: TipoDeTomador
  bairro: string
  cidade: string
  ibge: string
  /**
   * Only the first five digits; cepDeExemplo receives them together with the generator to produce
   * the full code.
   */
  cep: string
  /**
   * Reference point of the client in decimal degrees, around which its posts are scattered.
   */
  centro: [lat: number, lng: number]
  postos: PostoDoCliente[]
}

/**
 * Town and municipality code travel together in these constants, so a client spread from one
 * cannot mix the two.
 */
const RIO = { cidade: 'Rio de Janeiro', ibge: '3304557' }
const NITEROI = { cidade: 'Niterói', ibge: '3303302' }
const CAXIAS = { cidade: 'Duque de Caxias', ibge: '3301702' }

/**
 * The position in this table is part of the data: it gives the client id, and through it the
 * generator. Inserting a client in the middle renumbers all the later ones and their posts, while
 * adding one at the end leaves the existing ids as they are.
 */
const CLIENTES: readonly ClienteDeExemplo[] = [
  {
    ...RIO,
    nome: 'Condomínio Solar das Palmeiras',
    curto: 'solar',
    tomador: 'condominio',
    bairro: 'Barra da Tijuca',
    cep: '22631',
    centro: [-22.9996, -43.3659],
    postos: [
      ['Portaria Principal', 'portaria'],
      ['Ronda Noturna', 'vigilanciaDeNoite'],
      ['Áreas Comuns', 'limpeza', 3],
    ],
  },
  {
    ...RIO,
    nome: 'Condomínio Mirante da Enseada',
    curto: 'mirante',
    tomador: 'condominio',
    bairro: 'Botafogo',
    cep: '22250',
    centro: [-22.9494, -43.1868],
    postos: [
      ['Portaria Social', 'portaria'],
      ['Garagem', 'acesso'],
      ['Blocos A e B', 'limpeza', 2],
    ],
  },
  {
    ...NITEROI,
    nome: 'Shopping Baía Azul S.A.',
    curto: 'baiaazul',
    tomador: 'pj_privada',
    bairro: 'Centro',
    cep: '24020',
    centro: [-22.8945, -43.1226],
    postos: [
      ['Praça de Alimentação', 'limpeza', 6],
      ['Portaria de Serviço', 'vigilancia'],
      ['Estacionamento', 'vigilancia', 2],
      ['Brigada de Incêndio', 'brigada'],
      ['Corredores e Banheiros', 'limpezaNoturna', 4],
    ],
  },
  {
    ...RIO,
    nome: 'Hospital Santa Aurélia Ltda.',
    curto: 'santaaurelia',
    tomador: 'pj_privada',
    bairro: 'Tijuca',
    cep: '20511',
    centro: [-22.9249, -43.2325],
    postos: [
      ['Recepção Central', 'recepcao', 2],
      ['Emergência', 'vigilancia'],
      ['Portaria de Ambulâncias', 'portaria'],
      ['Enfermarias', 'limpeza', 8],
    ],
  },
  {
    ...RIO,
    nome: 'Colégio Monte Claro Ltda.',
    curto: 'monteclaro',
    tomador: 'pj_privada',
    bairro: 'Taquara',
    cep: '22710',
    centro: [-22.9212, -43.3719],
    postos: [
      ['Portão dos Alunos', 'acesso'],
      ['Secretaria', 'recepcao'],
      ['Pátio e Salas de Aula', 'limpeza', 4],
    ],
  },
  {
    ...CAXIAS,
    nome: 'Porto Norte Logística S.A.',
    curto: 'portonorte',
    tomador: 'pj_privada',
    bairro: 'Jardim Primavera',
    cep: '25215',
    centro: [-22.6877, -43.2869],
    postos: [
      ['Guarita de Caminhões', 'vigilancia', 2],
      ['Armazém A', 'vigilancia'],
      ['Armazém B', 'vigilancia'],
      ['Galpões', 'limpeza', 3],
    ],
  },
  {
    ...RIO,
    nome: 'Instituto Estadual de Memória e Arquivos',
    curto: 'memoria',
    tomador: 'orgao_estadual',
    bairro: 'Centro',
    cep: '20031',
    centro: [-22.9096, -43.1757],
    postos: [
      ['Acervo', 'vigilancia'],
      ['Atendimento ao Público', 'recepcao'],
      ['Salas de Consulta', 'limpeza', 2],
    ],
  },
  {
    ...NITEROI,
    nome: 'Fundação Municipal Parques da Orla',
    curto: 'parquesdaorla',
    tomador: 'orgao_municipal',
    bairro: 'São Francisco',
    cep: '24360',
    centro: [-22.9189, -43.0942],
    postos: [
      ['Parque da Colina', 'vigias'],
      ['Horto', 'vigias'],
      ['Sede Administrativa', 'limpeza', 2],
    ],
  },
  {
    ...RIO,
    nome: 'Torre Atlântica Empresarial S.A.',
    curto: 'torreatlantica',
    tomador: 'pj_privada',
    bairro: 'Centro',
    cep: '20040',
    centro: [-22.9035, -43.1776],
    postos: [
      ['Lobby', 'recepcao', 2],
      ['Catracas', 'acesso', 2],
      ['Ronda dos Andares', 'vigilancia'],
      ['Brigada da Torre', 'brigada'],
      ['Andares 1 a 20', 'limpezaNoturna', 5],
    ],
  },
  {
    ...CAXIAS,
    nome: 'Metalúrgica Serra do Mar Ltda.',
    curto: 'serradomar',
    tomador: 'pj_privada',
    bairro: 'Campos Elíseos',
    cep: '25225',
    centro: [-22.7099, -43.2713],
    postos: [
      ['Portaria Industrial', 'vigilancia'],
      ['Pátio de Cargas', 'vigilanciaDeNoite', 2],
      ['Vestiários e Refeitório', 'limpeza', 3],
    ],
  },
  {
    ...RIO,
    nome: 'Arena Boa Vista Eventos Ltda.',
    curto: 'arenaboavista',
    tomador: 'pj_privada',
    bairro: 'São Cristóvão',
    cep: '20940',
    centro: [-22.9019, -43.2236],
    postos: [
      ['Portão Norte', 'vigilancia'],
      ['Bastidores', 'vigilanciaDeDia', 2],
      ['Arquibancadas', 'limpeza', 4],
    ],
  },
  {
    ...RIO,
    nome: 'Heloísa Vasconcelos Prado',
    curto: 'heloisa',
    tomador: 'pessoa_fisica',
    bairro: 'Vargem Grande',
    cep: '22785',
    centro: [-22.9827, -43.4943],
    postos: [['Sítio Recanto do Vale', 'vigias']],
  },
]

/**
 * Turns a zero-based index into a one-based id: 0 gives 'cliente-01' and 11 gives 'cliente-12'.
 * The padding is a minimum, so index 99 gives 'cliente-100'.
 */
const numerado = (prefixo: string, i: number) => `${prefixo}-${String(i + 1).padStart(2, '0')}`

/**
 * A contacts record carries the same id as its client, whereas a post has its own id and points
 * back through clienteId.
 */
export interface Clientela {
  clientes: Cliente[]
  contatos: ContatosDoCliente[]
  postos: Posto[]
}

export function clientelaDeExemplo(): Clientela {
  const clientela: Clientela = { clientes: [], contatos: [], postos: [] }
  for (const [i, exemplo] of CLIENTES.entries()) {
    const id = numerado('cliente', i)
    // One generator serves the whole client, from the street down to the coordinates of the last
    // post. The order of the draws therefore matters: adding one in between can change the values
    // that come after it for this client.
    const sorteio = criarSorteio(id)
    const pessoaFisica = exemplo.tomador === 'pessoa_fisica'
    // Drawn once per client, then used both in the fiscal address and in the address of each of
    // its posts.
    const [logradouro, numero, cep] = [
      ruaDeExemplo(sorteio),
      String(sorteio.inteiro(10, 2900)),
      cepDeExemplo(sorteio, exemplo.cep),
    ]
    const financeiro = `financeiro.${exemplo.curto}@example.com`
    const operacoes = `operacoes.${exemplo.curto}@example.com`
    // An individual is their own contact, so no name is drawn for them; a company gets a drawn man
    // or woman.
    const contato = pessoaFisica ? exemplo.nome : familiaDeExemplo(sorteio, sorteio.um(['M', 'F'])).nome
    // The cnpj field holds a CPF when the client is an individual, and tipoPessoa tells which of
    // the two it is.
    clientela.clientes.push({
      id,
      nome: exemplo.nome,
      cnpj: pessoaFisica ? cpfDeExemplo(sorteio) : cnpjDeExemplo(sorteio),
      tipoPessoa: pessoaFisica ? 'PF' : 'PJ',
      status: 'Ativo',
      email: financeiro,
      telefone: telefoneDeExemplo(sorteio),
      contatoNome: contato,
      contatoCargo: exemplo.tomador === 'condominio' ? 'Síndico' : pessoaFisica ? '' : 'Gerente de Facilities',
      tipoTomador: exemplo.tomador,
      enderecoFiscal: {
        cep,
        logradouro,
        numero,
        complemento: '',
        bairro: exemplo.bairro,
        cidade: exemplo.cidade,
        uf: 'RJ',
        municipioIbge: exemplo.ibge,
      },
    })
    // The dp sector exists only for clients with more than three posts; for the others the spread
    // of false adds no key at all. Only condominiums get an address allowed to open reports.
    clientela.contatos.push({
      id,
      contatosPorSetor: {
        operacoes: { contatos: [{ email: operacoes, nome: contato }] },
        ...(exemplo.postos.length > 3 && { dp: { contatos: [{ email: `rh.${exemplo.curto}@example.com` }] } }),
        financeiro: { contatos: [{ email: financeiro, nome: 'Contas a pagar' }] },
      },
      podemAbrirRelatorios: exemplo.tomador === 'condominio' ? [`conselho.${exemplo.curto}@example.com`] : [],
    })
    // A team without a multiplier is hired once.
    for (const [nome, equipe, vezes = 1] of exemplo.postos) {
      const [lat, lng] = exemplo.centro
      // The id uses the length before the push, counted across all clients: the first client has
      // three posts, so the second starts at 'posto-04'. Coordinates move at most 0.0009 degrees
      // from the centre, and toFixed(6) trims floating-point residue. Quantities are multiplied on
      // copies of the team lines: 'limpeza' with 3 gives 2 × 3 = 6 places, and EQUIPES keeps its
      // 2.
      clientela.postos.push({
        id: numerado('posto', clientela.postos.length),
        nome,
        clienteId: id,
        contratoId: null,
        status: 'Ativo',
        geo: {
          lat: Number((lat + sorteio.inteiro(-9, 9) / 10_000).toFixed(6)),
          lng: Number((lng + sorteio.inteiro(-9, 9) / 10_000).toFixed(6)),
          raioM: sorteio.um([80, 100, 150]),
          bloquearFora: false,
        },
        regimeEscala: 'aberto',
        uf: 'RJ',
        municipio: exemplo.cidade,
        // Só o 12x36 trabalha no feriado: aberto, o posto dos outros ficaria com todas as vagas por cobrir.
        fechaNoFeriado: EQUIPES[equipe].every(({ escala }) => escala !== '12x36'),
        endereco: {
          logradouro,
          numero,
          complemento: '',
          bairro: exemplo.bairro,
          cep,
          municipio: exemplo.cidade,
          uf: 'RJ',
          formatado: `${logradouro}, ${numero} - ${exemplo.bairro}, ${exemplo.cidade} - RJ, ${cep}`,
          origem: 'digitado',
        },
        previstos: EQUIPES[equipe].map(l => ({ ...l, quantidade: l.quantidade * vezes })),
      })
    }
  }
  // The posts come out in table order, from 'posto-01' to 'posto-40', and the three lists are new
  // on each call.
  return clientela
}
