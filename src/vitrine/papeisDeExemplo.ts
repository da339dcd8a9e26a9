/*
 * Builds fixed sample papers out of HTML strings: the block helpers make the pieces, which are
 * joined into each paper's corpo, and the exported array pairs each paper with its labels. The
 * first two entries share one long payment list, the second changing just its layout and
 * orientation, while the third is a contract in two copies. All of it is computed once when the
 * module loads, so a constant must stay declared above those that read it.
 */
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  lugaresDeAssinatura,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { elementosDoTopoPadrao, normalizarLayout } from '@/data/papel/desenho'
import type { Papel } from '@/data/papel/documentoLayout'

const MARCA = {
  empresa: 'Ipê Portaria e Limpeza Ltda.',
  cor: '#0f766e',
  sublinha: 'CNPJ 12.345.678/0001-95\nRua das Laranjeiras, 210 — Rio de Janeiro/RJ',
}
const PESSOAS = ['Zuleica Prado', 'Édson Lima', 'Antônia Ferreira', 'João Batista Pereira', 'Débora Lins']
const POSTOS = ['Shopping Tijuca', 'Condomínio das Acácias', 'Hospital São Lucas']

const LINHAS = 95
/**
 * Amounts rise by a fixed step, from 98050 in the first row to 447260 in the last, where i is 94.
 * Both the rows and TOTAL call this, which keeps the foot of the table equal to the sum of its
 * lines.
 */
const valorDaLinha = (i: number) => 98_050 + i * 3715
/**
 * Follows LINHAS; with 95 rows it comes to 25902225.
 */
const TOTAL = Array.from({ length: LINHAS }, (_, i) => valorDaLinha(i)).reduce((soma, valor) => soma + valor, 0)

/**
 * People repeat every five rows and posts every three, so the same pair returns only after
 * fifteen. The foot's colspan of 4 plus its value cell must add up to the five columns.
 */
const pagamentos = tabelaDoPapel(
  [
    { cabecalho: 'Nº', largura: '7%' },
    { cabecalho: 'Pessoa' },
    { cabecalho: 'Posto' },
    { cabecalho: 'Diárias', alinhamento: 'centro', largura: '10%' },
    { cabecalho: 'Valor', alinhamento: 'direita', largura: '16%' },
  ],
  Array.from(
    { length: LINHAS },
    (_, i) =>
      `<tr><td>${i + 1}</td><td><b>${PESSOAS[i % PESSOAS.length]}</b></td><td>${POSTOS[i % POSTOS.length]}</td><td class="cen">${(i % 12) + 1}</td><td class="dir">${dinheiroDoPapel(valorDaLinha(i))}</td></tr>`,
  ),
  `<tr><td colspan="4">Total</td><td class="dir">${dinheiroDoPapel(TOTAL)}</td></tr>`,
)

/**
 * The default header fields are copied with changes: one at x 0 moves to 60, any other shifts 20
 * to the left, and all turn white to show over the coloured shapes. Both shapes end at x 1900, the
 * diagonal one as 1300 + 600. The footer texts take 940 each, with 20 between them.
 */
const cabecalhoEscuro = normalizarLayout({
  topo: {
    altura: 270,
    elementos: [
      { id: 'fundo', tipo: 'forma', x: 0, y: 0, w: 1900, h: 240, preenchimento: 'marca' },
      { id: 'canto', tipo: 'forma', forma: 'diagonal', x: 1300, y: 0, w: 600, h: 240, preenchimento: '#0f172a' },
      ...elementosDoTopoPadrao().map(campo => ({ ...campo, x: campo.x === 0 ? 60 : campo.x - 20, cor: '#ffffff' })),
    ],
  },
  rodape: {
    altura: 80,
    elementos: [
      { id: 'risco', tipo: 'linha', x: 0, y: 0, w: 1900, h: 10, cor: 'marca' },
      { id: 'contato', tipo: 'texto', x: 0, y: 20, w: 940, h: 50, conteudo: '{{empresa}}', tamanho: 70 },
      {
        id: 'impresso',
        tipo: 'texto',
        x: 960,
        y: 20,
        w: 940,
        h: 50,
        tamanho: 70,
        alinhar: 'direita',
        conteudo: 'Impresso em {{data}} às {{hora}}',
      },
    ],
  },
  tema: { fonte: 'moderna', tabela: 'escura' },
  marcaDagua: { ativo: true, texto: 'EXEMPLO', angulo: -35, tamanho: 110, opacidade: 6 },
  numeracao: { ativo: true },
})

/**
 * The density comes from the same LINHAS that sizes the table, so the two change together.
 */
const lista: Papel = {
  relatorio: 'extras-a-pagar',
  marca: MARCA,
  titulo: 'Extras a pagar',
  identificacao: 'Março de 2024',
  selo: { texto: 'Uso interno', cor: '#dc2626' },
  densidade: densidadePelasLinhas(LINHAS),
  repetirTopo: true,
  layout: null,
  corpo:
    destaquesDoPapel([
      { rotulo: 'Pessoas', valor: String(PESSOAS.length), apoio: 'em três postos' },
      { rotulo: 'Total', valor: dinheiroDoPapel(TOTAL) },
      { rotulo: 'Pagar até', valor: '05/04/2024', apoio: 'quinto dia útil' },
    ]) +
    notaDoPapel('<b>Atenção:</b> duas pessoas ainda não confirmaram a conta.', 'atencao') +
    secaoDoPapel('Pagamentos do período', pagamentos) +
    assinaturasDoPapel([{ nome: 'Financeiro' }, { nome: 'Direção' }]),
  rodape: 'Valores conferidos com as escalas fechadas.',
}

const clausulas = [
  ['Objeto', 'A contratada presta serviços de portaria e limpeza no endereço do contratante, com pessoal próprio.'],
  ['Horários', 'Os postos funcionam todos os dias, das 7h às 19h e das 19h às 7h, sem interrupção na troca de turno.'],
  ['Responsabilidade', 'A contratada responde pelos danos que a sua equipe causar no serviço, por culpa ou por dolo.'],
]
const via = (nome: string, html: string) => notaDoPapel(`<b>${nome}</b>`) + html
/**
 * Clause numbers come from the position in clausulas, starting at 1, so reordering the clauses
 * renumbers them.
 */
const termo =
  clausulas
    .map(([titulo, texto], i) => `<h2>${i + 1}. ${titulo}</h2><p style="text-align:justify">${texto}</p>`)
    .join('') +
  lugaresDeAssinatura([
    { marca: 'assinatura_1', nome: 'Zuleica Prado', dica: 'contratante' },
    { marca: 'assinatura_2', nome: MARCA.empresa, dica: 'contratada' },
  ])

/**
 * In the second entry, layout has to follow the spread: lista already carries a null layout, and
 * the later key wins.
 */
export const PAPEIS_DE_EXEMPLO: { nome: string; oQue: string; papel: Papel }[] = [
  { nome: 'Lista de três páginas', oQue: 'a lista', papel: lista },
  {
    nome: 'A mesma, com o desenho da empresa e deitada',
    oQue: 'a lista',
    papel: { ...lista, layout: cabecalhoEscuro, orientacao: 'paisagem' },
  },
  {
    nome: 'Termo em duas vias',
    oQue: 'o termo',
    papel: {
      relatorio: 'documento-da-empresa',
      marca: MARCA,
      titulo: 'Termo de prestação de serviços',
      identificacao: 'Nº 42/2024',
      selo: { texto: 'Duas vias' },
      layout: null,
      vias: true,
      corpo: termo,
      paginas: [via('1ª via — do contratante', termo), via('2ª via — da contratada', termo)],
      rodape: 'Cada parte fica com uma via.',
    },
  },
]
