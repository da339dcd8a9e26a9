/*
 * Builds the printed schedule that a client receives, covering the posts that carry that client's
 * id. Each post's rows come from its quadro and are cut into sheets, and the sheets of all posts
 * then form one flat list. Page numbers, the legend and the closing notice are worked out over
 * that list, so it has to be complete before any page is rendered. An unknown client gives null,
 * while a client whose posts are all filtered out raises an error.
 */
import { diaBr } from '@/data/calendario/textos'
import { destaquesDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { comPontoFinal, pluralizar } from '@/data/texto/basico'
import { horarioDaJornada } from '../../conferir/periodosDeTrabalho'
import { type DadosDosPapeisDaEscala, type PessoaDoPapel, peloId } from '../dadosDosPapeis'
import { diasDoPeriodo } from '../diasDaPessoa'
import { type QuadroDoPosto, quadroDoPosto } from '../quadroDoPosto'
import {
  caixaDoPeriodo,
  caixaDoPosto,
  diasDoMes,
  emFolhas,
  observacoes,
  papelDaEscala,
  paragrafo,
  paragrafoFraco,
} from './folha'
import { avisoDoQuadro, ESTILO_DA_GRADE, gradeDoQuadro, type LinhaDaGrade, legendaDoQuadro } from './grade'

const LINHAS_POR_FOLHA = 10

/**
 * The empty default lets a person that peloId did not find produce an empty string. With cargo
 * 'Vigilante' and cnvNumero '123' and no validity, the result is 'Vigilante · CNV 123'; a validity
 * without a number is dropped.
 */
function credenciais({ cargo, cnvNumero, cnvValidade }: Partial<PessoaDoPapel> = {}): string {
  const cnv = cnvNumero && `CNV ${cnvNumero}${cnvValidade ? ` (val. ${diaBr(cnvValidade)})` : ''}`
  return [cargo, cnv].filter(Boolean).join(' · ')
}

const linhasDoPosto = ({ pessoas, coberturas }: QuadroDoPosto, dados: DadosDosPapeisDaEscala): LinhaDaGrade[] => [
  ...pessoas.map(({ nome, celulas, escala }) => ({
    nome,
    celulas,
    horario: horarioDaJornada(escala),
    apoio: credenciais(peloId(dados.funcionarios, escala.funcionarioId)),
  })),
  ...coberturas.map(({ nome, celulas }) => ({ nome, celulas, apoio: 'cobertura', horario: '' })),
]

/**
 * The rows are assembled by hand here, so each text has to go through escaparHtml before it enters
 * a cell. Without prestadores the empty string leaves the whole block out, heading included.
 */
function blocoDosPrestadores({ prestadores }: QuadroDoPosto): string {
  if (!prestadores.length) return ''
  const linhas = prestadores.map(({ nome, dias, contrapartidas }) => {
    const celulas = [nome, diasDoMes(dias), contrapartidas.join('; ') || '—']
    return `<tr>${celulas.map(texto => `<td>${escaparHtml(texto)}</td>`).join('')}</tr>`
  })
  return (
    paragrafo(' — não integra o efetivo acima.', 'Cobertura por prestador de serviço (diária)') +
    tabelaDoPapel(
      [{ cabecalho: 'Prestador', largura: '34%' }, { cabecalho: 'Dias' }, { cabecalho: 'No lugar de' }],
      linhas,
    )
  )
}

const SO_DE_OUTRAS_EMPRESAS = 'Nos postos deste cliente não está ninguém das empresas que o seu acesso alcança.'

const temGente = ({ pessoas, coberturas, prestadores }: QuadroDoPosto): boolean =>
  pessoas.length + coberturas.length + prestadores.length > 0

export function papelEscalaDoCliente(dados: DadosDosPapeisDaEscala, clienteId: string): string | null {
  const cliente = peloId(dados.clientes, clienteId)
  if (!cliente) return null
  const dias = diasDoPeriodo(dados)
  // The unfiltered list is kept apart from the visible one, because the check below must tell a
  // client without posts from one whose posts were all dropped.
  const doCliente = dados.postos.filter(posto => posto.clienteId === clienteId)
  // Um posto cuja gente quem imprime não vê sairia, para o cliente, sem ninguém.
  const postos = doCliente
    .map(posto => ({ posto, quadro: quadroDoPosto(dados, posto.id, dias) }))
    .filter(({ posto, quadro }) => (dados.conhece?.(posto) ?? true) || temGente(quadro))
  // A client with no posts at all passes this check and gets the page that shows zero posts.
  if (doCliente.length && !postos.length) throw new Error(SO_DE_OUTRAS_EMPRESAS)
  // If a post takes three sheets, nestaFolha is filled on all three and fechaOPosto is true only
  // at i = 2. A post that fits on one sheet gets null, because its total already says everything.
  const folhas = postos.flatMap(({ posto, quadro }) =>
    emFolhas(linhasDoPosto(quadro, dados), LINHAS_POR_FOLHA).map((linhas, i, { length }) => ({
      posto,
      quadro,
      linhas,
      nestaFolha: length > 1 ? `${linhas.length} nesta folha` : null,
      fechaOPosto: i === length - 1,
    })),
  )
  // Collected from the cells of all sheets, so the same legend is repeated on each page.
  const legenda = legendaDoQuadro(folhas.flatMap(({ linhas }) => linhas.flatMap(({ celulas }) => celulas)))
  // Here i runs over the sheets of all posts, unlike the i above, which restarts at each post. The
  // post's notes go on its own last sheet, and the general notice goes once, on the last sheet of
  // the paper.
  const paginas = folhas.map(({ posto, quadro, linhas, nestaFolha, fechaOPosto }, i) =>
    [
      destaquesDoPapel([
        caixaDoPosto(dados, posto),
        { rotulo: 'Pessoas', valor: `${quadro.pessoas.length}`, apoio: nestaFolha },
        caixaDoPeriodo(dados),
        { rotulo: 'Folha', valor: `${i + 1} de ${folhas.length}`, apoio: pluralizar(postos.length, 'posto', 'postos') },
      ]),
      gradeDoQuadro(dias, linhas, false),
      legenda,
      fechaOPosto ? observacoes(paragrafo(`Posto: ${comPontoFinal(posto.nome)}`), blocoDosPrestadores(quadro)) : '',
      i === folhas.length - 1 ? observacoes(paragrafoFraco(avisoDoQuadro(!!dados.movimentos))) : '',
    ].join(''),
  )
  const semPostos = destaquesDoPapel([
    { rotulo: 'Cliente', valor: cliente.nome },
    { rotulo: 'Postos', valor: '0' },
  ])
  return papelDaEscala(dados, {
    relatorio: 'escala-periodo-cliente',
    titulo: 'Escala do período',
    paginas: paginas.length ? paginas : [semPostos],
    estiloExtra: ESTILO_DA_GRADE,
  })
}
