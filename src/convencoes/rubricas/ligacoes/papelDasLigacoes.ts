/*
 * Builds the printable report of payroll verbas against company rubricas from a quadro that is
 * already computed. papelDasLigacoes joins the highlights, a note and up to four tables into one
 * HTML body and hands it to montarPapel. It decides nothing about the links: the grouping comes
 * ready from the quadro, and this code turns it into text. Table cells travel as raw text until
 * secao escapes them.
 */
import type { Empresa } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { formatarCnpj } from '@/data/texto/documento'
import { codigoENome, estaNoGoverno } from '../rubricaDaEmpresa'
import { candidataSugerida, type QuadroDasLigacoes } from './quadroDasLigacoes'
import { type RubricaCitada, type SugestaoDeLigacao, TIPOS_DE_MOTIVO } from './sugerirLigacoes'

export const NOTA_DAS_LIGACOES =
  'Contracheque de mês já fechado não muda: continua com o código que valia quando a folha fechou. A ligação vale do próximo "Gerar o mês" em diante. Nada desta lista vai ao governo — as rubricas já estão lá.'

/**
 * An empty list gives an empty string, so the section vanishes from the joined body, title
 * included. Each row needs one cell more than colunas, because the "Verba da folha" heading is put
 * in front of them.
 */
function secao(titulo: string, colunas: string[], linhas: string[][]): string {
  if (!linhas.length) return ''
  // Escaping happens here, once, so callers must pass plain text; a cell escaped beforehand would
  // show its entities on paper.
  const emHtml = linhas.map(celulas => `<tr>${celulas.map(celula => `<td>${escaparHtml(celula)}</td>`).join('')}</tr>`)
  const cabecalhos = ['Verba da folha', ...colunas].map(cabecalho => ({ cabecalho }))
  return secaoDoPapel(titulo, tabelaDoPapel(cabecalhos, emHtml))
}

const citada = (rubrica?: RubricaCitada) => (rubrica ? codigoENome(rubrica) : '—')
/**
 * A missing rubrica reads as not accepted. A rubrica changed after acceptance still counts as
 * accepted, because estaNoGoverno includes 'alterada_depois'.
 */
const situacao = (rubrica?: RubricaCitada) =>
  estaNoGoverno(rubrica?.noGoverno) ? 'aceita pelo governo' : 'ainda não aceita'
/**
 * Gives the general wording of the reason, or an empty cell when the suggestion carries none.
 */
const porQue = ({ tipoDoMotivo }: SugestaoDeLigacao) => (tipoDoMotivo ? TIPOS_DE_MOTIVO[tipoDoMotivo] : '')

/**
 * The second figure counts automaticas alone, while the printed table also lists batemSemAceite,
 * so that table can have more rows than the figure says.
 */
export const destaquesDasLigacoes = ({
  ligadas,
  automaticas,
  conferir,
  semEquivalente,
  ultimaPeloSistema,
}: QuadroDasLigacoes) => [
  {
    rotulo: 'Saem com o código da empresa',
    valor: String(ligadas.length),
    apoio: ultimaPeloSistema ? `ligação automática em ${diaBr(ultimaPeloSistema)}` : undefined,
  },
  {
    rotulo: 'O sistema liga sozinho',
    valor: String(automaticas.length),
    apoio: automaticas.length ? 'batem 100% — na rodada da noite' : undefined,
  },
  { rotulo: 'Pedem decisão', valor: String(conferir.length) },
  { rotulo: 'Sem rubrica da empresa', valor: String(semEquivalente.length), apoio: 'saem com o código do sistema' },
]

export function papelDasLigacoes(
  quadro: QuadroDasLigacoes,
  empresa?: Pick<Empresa, 'nome' | 'cnpj' | 'logoDataUrl'> | null,
): string {
  // An empty name falls back too, not just a missing company.
  const nome = empresa?.nome || 'Empresa'
  // The order of this array is the order on paper. The note is escaped by hand because it does not
  // pass through secao. Verbas in mantidas and batemDecididas get no section of their own.
  const corpo = [
    destaquesDoPapel(destaquesDasLigacoes(quadro)),
    notaDoPapel(escaparHtml(NOTA_DAS_LIGACOES)),
    secao(
      'Pedem decisão (confira com o contador)',
      ['Hoje sai com', 'Mais parecida da empresa', 'Por quê'],
      quadro.conferir.map(s => [s.rotulo, s.atual.codigo, citada(s.candidatas[0]), s.motivo ?? porQue(s)]),
    ),
    secao(
      'O sistema liga sozinho (batem 100%)',
      ['Hoje sai com', 'Passa a sair com', 'Situação'],
      [...quadro.automaticas, ...quadro.batemSemAceite].map(s => [
        s.rotulo,
        s.atual.codigo,
        citada(candidataSugerida(s)),
        situacao(candidataSugerida(s)),
      ]),
    ),
    secao(
      'Já saem com o código da empresa',
      ['Código', 'Rubrica', 'Como foi ligada'],
      quadro.ligadas.map(({ rotulo, codigo, nome, pelo }) => [
        rotulo,
        codigo,
        nome,
        pelo ? `pelo sistema em ${diaBr(pelo.em)} (bate 100%)` : 'por uma pessoa',
      ]),
    ),
    secao(
      'Sem rubrica da empresa (saem com o código do sistema)',
      ['Código do sistema', 'Situação', 'Por quê'],
      quadro.semEquivalente.map(s => [s.rotulo, s.atual.codigo, situacao(s.atual), porQue(s)]),
    ),
  ]
  return montarPapel({
    relatorio: 'esocial-ligacao-rubricas',
    titulo: 'Verbas da folha × rubricas da empresa',
    tituloJanela: `Verbas × rubricas — ${nome}`,
    identificacao: nome,
    marca: {
      empresa: nome,
      logoDataUrl: empresa?.logoDataUrl,
      sublinha: empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`,
    },
    corpo: corpo.join(''),
  })
}
