/*
 * Builds the printed term as HTML and opens it. corpoDoTermo joins the blocks in reading order,
 * and montarTermoDoEvento wraps them with brand, seal and density. Two callers use that result:
 * the house opens its own copy from the term already on screen, while the office reads the term
 * again before printing. Text that comes from the data is escaped where it enters the markup, so
 * helpers that return ready HTML must not be escaped a second time.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { agoraEmMs } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import { palavras } from '@/data/texto/basico'
import type { PessoaNoTermo } from '../tipos'
import { blocoDaAssinaturaDaEmpresa, horaCurta } from './assinaturaDaEmpresa'
import { ressalvaDoQueVeioDepois, ressalvaDoTermo, type TermoDoEvento } from './dadosDoTermo'

/**
 * Returns HTML, which linhaDaPessoa inserts as it is. A justified exit wins over any hour, and a
 * missing exit is marked "em aberto" instead of getting the dash used on screen.
 */
function saidaNaTabela({ saida, saidaJustificada }: PessoaNoTermo): string {
  if (saidaJustificada) return '<span style="color:#92400e">saída justificada</span>'
  return saida ? e(horaCurta(saida)) : '<span style="color:#c2410c">em aberto</span>'
}

/**
 * The index starts at zero, so the first person gets number 1. The cells follow the order of the
 * six columns in corpoDoTermo, and a change in one needs the same change in the other.
 */
const linhaDaPessoa = (p: PessoaNoTermo, i: number): string =>
  `<tr><td class="cen">${i + 1}</td><td>${e(p.nome)}${p.lancada ? ' (lançado pela coordenação)' : ''}</td><td>${e(p.cpf || '—')}</td><td>${e(p.funcao)}</td><td class="cen">${e(horaCurta(p.entrada))}</td><td class="cen">${saidaNaTabela(p)}</td></tr>`

function resumoNoPapel({ resumo }: TermoDoEvento): string {
  if (!resumo) return ''
  const linhas = resumo.porFuncao.map(
    l =>
      `<tr><td>${e(l.funcao)}</td><td class="cen">${l.qtd}</td><td class="dir">${dinheiroDoPapel(l.unitCentavos)}</td><td class="dir">${dinheiroDoPapel(l.totalCentavos)}</td></tr>`,
  )
  // The label spans two columns, so this row of three cells still fills the four columns of the
  // table.
  const pe = `<tr><td colspan="2">Total geral</td><td class="dir">${resumo.totalPessoas} pessoa(s)</td><td class="dir">${dinheiroDoPapel(resumo.totalGeralCentavos)}</td></tr>`
  const colunas = [
    { cabecalho: 'Função' },
    { cabecalho: 'Qtd', alinhamento: 'centro' as const },
    { cabecalho: 'Valor unitário', alinhamento: 'direita' as const },
    { cabecalho: 'Total', alinhamento: 'direita' as const },
  ]
  return secaoDoPapel('Resumo do serviço contratado', tabelaDoPapel(colunas, linhas, pe))
}

/**
 * Tax number and address go on separate lines, and either may be missing. The general description
 * appears only when both are.
 */
const subtitulo = ({ emissora: { cnpj, endereco } }: TermoDoEvento): string =>
  [cnpj && `CNPJ ${cnpj}`, endereco].filter(Boolean).join('\n') || 'Serviços especializados para eventos'

/**
 * quemDesenha is both a caption under the team count and a switch: when set, it adds the sentences
 * about signing by single-use link. Null leaves all of these out.
 */
function corpoDoTermo(termo: TermoDoEvento, quemDesenha: 'sua via' | null): string {
  const { equipe, assinaturaLocal: casa, assinaturaEmpresa, emissora, hash, horaInicio, horaFim } = termo
  // The number the house confirmed comes before the length of the list, and a confirmed 0 is kept
  // because only null or undefined falls through. With totalConferido 12 and 11 rows, the
  // highlight and the declaration say 12 while the section title says 11.
  const quantos = casa?.totalConferido ?? equipe.length
  const depois = ressalvaDoQueVeioDepois(termo)
  const colunas = [
    { cabecalho: '#', alinhamento: 'centro' as const, largura: '26px' },
    { cabecalho: 'Nome' },
    { cabecalho: 'CPF' },
    { cabecalho: 'Função' },
    { cabecalho: 'Entrada', alinhamento: 'centro' as const },
    { cabecalho: 'Saída', alinhamento: 'centro' as const },
  ]
  // The blocks are joined with no separator, so an optional one has to come out as an empty text.
  // A false in this list would be printed as the word "false".
  return [
    destaquesDoPapel([
      { rotulo: 'Local', valor: termo.localNome, apoio: termo.nomeEvento },
      { rotulo: 'Data', valor: dataDoPapel(termo.data) },
      { rotulo: 'Horário previsto', valor: `${horaInicio || '—'}${horaFim ? ` às ${horaFim}` : ''}` },
      { rotulo: 'Equipe conferida', valor: String(quantos), apoio: quemDesenha },
    ]),
    secaoDoPapel(`Equipe que prestou o serviço (${equipe.length})`, tabelaDoPapel(colunas, equipe.map(linhaDaPessoa))),
    depois && notaDoPapel(e(depois), 'atencao'),
    resumoNoPapel(termo),
    notaDoPapel(
      `Declaro, na qualidade de responsável pelo local, que os <b>${quantos} prestador(es)</b> relacionados executaram os serviços contratados nesta data, nos horários registrados. O registro de entrada e saída foi feito por <b>reconhecimento facial no local</b>, com horário e GPS, sem preenchimento manual${ressalvaDoTermo(equipe)}.`,
    ),
    assinaturasDoPapel([
      {
        rubricaDataUrl: casa?.rubricaDataUrl,
        nome: casa?.nome ?? '',
        cargo: casa?.cargo || 'Pela contratante',
        detalhes: casa ? [`Assinado em ${dataHoraBr(casa.em)}`, quemDesenha && 'Assinatura por link de uso único'] : [],
        rotuloVazio: 'Responsável do local',
      },
      blocoDaAssinaturaDaEmpresa(assinaturaEmpresa, emissora.nome),
    ]),
    notaDoPapel(
      `<b>Documento gerado eletronicamente.</b> Protocolo de integridade <code>${e(casa?.hash || hash)}</code> — ele identifica exatamente este conteúdo: qualquer alteração na equipe ou nos horários gera outro protocolo.${quemDesenha ? ' Assinatura registrada no servidor com hora oficial e link de uso único.' : ''} Emitido por ${e(emissora.nome)} em ${e(dataHoraBr(agoraEmMs()))}.`,
    ),
  ].join('')
}

/** `suaVia`: a cópia que fica com a casa depois de assinar pelo link. */
export function montarTermoDoEvento(termo: TermoDoEvento, { suaVia = false, duasVias = false } = {}): string {
  // The body is built once and used for both copies, so they carry the same issue time.
  const corpo = corpoDoTermo(termo, suaVia ? 'sua via' : null)
  const { assinaturaLocal, emissora, cor, logo } = termo
  // The seal depends on the house's signature alone; the company's does not bring it up. Density
  // follows the number of people in the list, and the pages are repeated only when duasVias is
  // asked for.
  return montarPapel({
    relatorio: 'termo-execucao-via-casa',
    marca: { empresa: emissora.nome, cor, logoDataUrl: logo, sublinha: subtitulo(termo) },
    titulo: 'Termo de execução de serviço',
    identificacao: dataDoPapel(termo.data),
    selo: assinaturaLocal ? { texto: 'Assinado', cor: '#059669' } : null,
    corpo,
    ...(duasVias && { paginas: [corpo, corpo], vias: true }),
    densidade: densidadePelasLinhas(termo.equipe.length),
    tituloJanela: `Termo de execução — ${termo.localNome} ${diaBr(termo.data)}`,
  })
}

/** "termo-bar-sao-joao-2026-11-15.pdf" */
export const nomeDoPdfDoTermo = ({ localNome, data }: Pick<TermoDoEvento, 'localNome' | 'data'>): string =>
  `termo-${palavras(localNome).join('-') || 'evento'}-${data}.pdf`

/**
 * Uses the term already in memory, so the paper opens within the click with no request in between.
 * The text returned is the message to show, and null means there is none.
 */
export const abrirSuaVia = (termo: TermoDoEvento): string | null =>
  abrirPapel(montarTermoDoEvento(termo, { suaVia: true }), 'sua via do termo')

/** Lê o termo outra vez: a casa pode ter assinado depois de a tela abrir. Chame no clique, ou o navegador bloqueia a janela. */
export async function imprimirTermo(ler: () => Promise<TermoDoEvento>, opcoes?: { duasVias: true }): Promise<''> {
  // The blank window has to exist before the await, while the click still counts for the browser.
  // When the paper opens on the same screen no window is needed, and null is passed on.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  try {
    recusarSe(abrirPapel(montarTermoDoEvento(await ler(), opcoes), 'o termo', janela))
    return ''
  } catch (erro) {
    // Without this a failed read would leave the blank window open. The error goes on to the
    // caller, which has to report it.
    janela?.close()
    throw erro
  }
}
