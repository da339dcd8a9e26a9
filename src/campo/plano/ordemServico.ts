/*
 * Turns a contract and its operating plan into the printable service order and opens it. The plan
 * is first normalised by `planoDoContrato`; each part then becomes a block of HTML under a fixed
 * key, and `montarCorpoDoPapel` and `montarPapel` assemble the blocks into the final paper. The
 * small helpers at the top return an empty string when they have nothing to show, so a part the
 * plan lacks brings no heading with it. They also escape the values they place in cells and lists,
 * so callers pass plain text to them.
 */
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { abrirPapel } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  type ColunaDoPapel,
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { pluralizar } from '@/data/texto/basico'
import { enderecosDoContrato } from '@/escalas/cerca/enderecoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { horarioDaFuncao } from '@/faturamento/contratos/horarioDaFuncao'
import type { Contrato } from '@/faturamento/tipos'
import {
  FORNECEDORES,
  MOMENTOS_DA_ROTINA,
  PAPEIS_DO_CONTATO,
  PERIODICIDADES,
  type PlanoOperacional,
  planoDoContrato,
  TIPOS_DE_EPI,
} from './planoOperacional'

/**
 * The same key selects the texts, the body layout and the kind of paper, so those three uses have
 * to change together.
 */
const TIPO = 'ordem-de-servico'

interface DadosDoPapel {
  contrato: Contrato
  cliente: Cliente | undefined
  postos: readonly Posto[]
  marca: MarcaDoPapel
  hoje: Dia
}

/**
 * Allows null and false so that a cell can be written as a condition, as in `prazo &&
 * dataDoPapel(prazo)`.
 */
type Celula = string | number | null | undefined | false

/**
 * Stands in for any falsy cell, because `linha` chooses with `||`: null, false, an empty text and
 * also the number 0 are printed as this dash.
 */
const OU_TRACO = '—'
const linha = (...celulas: Celula[]): string =>
  `<tr>${celulas.map(celula => `<td>${escaparHtml(celula || OU_TRACO)}</td>`).join('')}</tr>`

/**
 * A column may be just its heading, or an object when it needs a width as well. Without rows the
 * whole section is left out, heading included.
 */
function tabela(titulo: string, colunas: readonly (string | ColunaDoPapel)[], linhas: readonly string[]): string {
  const cabecalhos = colunas.map(coluna => (typeof coluna === 'string' ? { cabecalho: coluna } : coluna))
  return linhas.length ? secaoDoPapel(titulo, tabelaDoPapel(cabecalhos, linhas)) : ''
}

const itens = (titulo: string, textos: readonly string[]): string =>
  textos.length
    ? `<p><b>${escaparHtml(titulo)}</b></p><ul>${textos.map(texto => `<li>${escaparHtml(texto)}</li>`).join('')}</ul>`
    : ''
const paragrafo = (titulo: string, texto: string): string =>
  texto ? `<p><b>${escaparHtml(titulo)}</b><br/>${textoEscapadoEmHtml(texto)}</p>` : ''
/**
 * Lets several optional pieces be joined first and judged together: the heading appears if at
 * least one of them produced HTML.
 */
const secaoSeHouver = (titulo: string, html: string): string => (html ? secaoDoPapel(titulo, html) : '')

/**
 * Material is listed only when `materialAplica` is true, so both null and false leave it out even
 * if items are stored; equipment is listed regardless. Quantity and unit are joined after dropping
 * the blank ones: 10 and 'kg' give '10 kg', a null quantity leaves 'kg', and with neither the cell
 * shows the dash.
 */
function materialEEquipamentos({ materialAplica, material, equipamentos }: PlanoOperacional, tetoCentavos = 0): string {
  const linhas = [
    ...(materialAplica ? material : []).map(item =>
      linha(
        item.nome,
        [item.quantidade, item.unidade].filter(Boolean).join(' '),
        PERIODICIDADES[item.periodicidade],
        FORNECEDORES[item.fornece],
      ),
    ),
    ...equipamentos.map(item => linha(item.nome, item.quantidade, 'No posto', FORNECEDORES[item.fornece])),
  ]
  // The monthly ceiling comes from the contract's own material data, in cents, and not from the
  // plan. A contract without one falls to the default of 0, which prints no note.
  const teto =
    materialAplica && tetoCentavos > 0 ? notaDoPapel(`Teto do material: ${dinheiroDoPapel(tetoCentavos)} por mês.`) : ''
  return tabela('Material e equipamentos', ['Item', 'Quantidade', 'Reposição', 'Quem fornece'], linhas) + teto
}

/**
 * The supervisor and the on-call phone are loose fields of the plan, turned into rows here and
 * placed before the client's contacts. Either a name or a phone is enough for the supervisor's
 * row. A contact without a phone shows its e-mail in the phone column.
 */
function contatosDoPlano({ contatos, supervisorNome, supervisorTelefone, plantaoTelefone }: PlanoOperacional): string {
  return tabela(
    'Contatos',
    ['Nome', 'Papel', 'Telefone', 'Horário'],
    [
      ...(supervisorNome || supervisorTelefone ? [linha(supervisorNome, 'Supervisor', supervisorTelefone, '')] : []),
      ...(plantaoTelefone ? [linha('Plantão', 'Plantão da empresa', plantaoTelefone, '')] : []),
      ...contatos.map(contato =>
        linha(contato.nome, PAPEIS_DO_CONTATO[contato.papel], contato.telefone || contato.email, contato.horario),
      ),
    ],
  )
}

/**
 * Each entry is either a sentence or the falsy value that stopped it: null, 0 or an empty text.
 * The filter keeps the sentences, so hours of 2 with nothing else agreed print a single line, and
 * no agreement at all prints no section.
 */
function prazosDoPlano({ sla }: PlanoOperacional): string {
  const prazos = [
    sla.respostaHoras && `Resposta a um chamado em até ${pluralizar(sla.respostaHoras, 'hora', 'horas')}.`,
    sla.coberturaFaltaMin && `Falta coberta em até ${pluralizar(sla.coberturaFaltaMin, 'minuto', 'minutos')}.`,
    sla.supervisao && `Supervisão no posto: ${PERIODICIDADES[sla.supervisao].toLowerCase()}.`,
    sla.relatorio && `Relatório ao cliente: ${PERIODICIDADES[sla.relatorio].toLowerCase()}.`,
  ].filter(prazo => typeof prazo === 'string' && prazo)
  return secaoSeHouver('Prazos de atendimento', prazos.map(prazo => `<p>${escaparHtml(prazo)}</p>`).join(''))
}

/**
 * Works from the cleaned plan, so the lookups by `tipo`, `fornece` or `momento` below find a label
 * even when the stored contract held an unknown key.
 */
function papelDaOrdemDeServico({ contrato, cliente, postos, marca, hoje }: DadosDoPapel): string {
  const plano = planoDoContrato(contrato)
  const funcoes = contrato.funcoes ?? []
  // Left empty when there is no client record, because each place needs its own substitute: 'o
  // cliente' inside sentences, the dash in the highlights and 'Cliente' under the signature line.
  const nomeDoCliente = cliente?.nome ?? ''
  const vars = {
    cliente: nomeDoCliente || 'o cliente',
    contrato: contrato.numero,
    empresa: marca.empresa,
    revisao: plano.revisao,
    emissao: dataDoPapel(hoje),
  }
  const texto = (chave: string) => textoEmHtml(textoDoPapel(TIPO, chave, vars))
  // The keys identify the blocks to `montarCorpoDoPapel`, so renaming one here alone would detach
  // it from the layout. The team total counts a missing or non-numeric quantity as zero: 2, 3 and
  // a blank give 5. In the routine, a filled time replaces the label of the moment, and a blank
  // function is printed as the whole team.
  const secoes = {
    destaques: destaquesDoPapel([
      { rotulo: 'Cliente', valor: nomeDoCliente || OU_TRACO, apoio: cliente?.cnpj },
      {
        rotulo: 'Vigência',
        valor: dataDoPapel(contrato.vigenciaInicio),
        apoio: contrato.vigenciaFim ? `até ${dataDoPapel(contrato.vigenciaFim)}` : 'sem prazo final',
      },
      {
        rotulo: 'Equipe',
        valor: pluralizar(
          funcoes.reduce((soma, { quantidade }) => soma + (Number(quantidade) || 0), 0),
          'pessoa',
          'pessoas',
        ),
      },
    ]),
    abertura: `<section class="secao"><p>${texto('abertura')}</p></section>`,
    locais: tabela(
      'Locais do serviço',
      ['Posto', 'Endereço'],
      enderecosDoContrato(contrato, postos).map(({ rotulo, endereco }) => linha(rotulo, endereco)),
    ),
    funcoes: tabela(
      'Funções e horários',
      ['Função', { cabecalho: 'Pessoas', largura: '14%' }, 'Escala e horário'],
      funcoes.map(funcao => linha(funcao.funcao, funcao.quantidade, horarioDaFuncao(funcao))),
    ),
    rotina: tabela(
      'Rotina',
      [{ cabecalho: 'Quando', largura: '24%' }, 'Atividade', { cabecalho: 'Quem faz', largura: '20%' }],
      plano.rotina.map(({ momento, horario, atividade, funcao }) =>
        linha(horario || MOMENTOS_DA_ROTINA[momento], atividade, funcao || 'Toda a equipe'),
      ),
    ),
    epis: tabela(
      'EPI e uniforme',
      ['Item', 'Tipo', 'Por pessoa', 'Troca', 'CA'],
      plano.epis.map(({ nome, funcao, tipo, porPessoa, trocaMeses, ca }) =>
        linha(
          funcao ? `${nome} (só ${funcao})` : nome,
          TIPOS_DE_EPI[tipo],
          porPessoa,
          trocaMeses && `a cada ${pluralizar(trocaMeses, 'mês', 'meses')}`,
          ca,
        ),
      ),
    ),
    material: materialEEquipamentos(plano, contrato.material?.tetoCentavos),
    contatos: contatosDoPlano(plano),
    sla: prazosDoPlano(plano),
    riscos: secaoSeHouver(
      'Riscos, prevenção e emergência',
      itens('Riscos', plano.riscos) +
        paragrafo('Prevenção', plano.prevencao) +
        paragrafo('Em caso de emergência', plano.emergencia),
    ),
    regras: secaoSeHouver('Regras do cliente', textoEscapadoEmHtml(plano.regrasDoCliente)),
    exigencias: secaoSeHouver(
      'Documentos, treinamentos e indicadores',
      itens('Documentos exigidos', plano.documentosExigidos) +
        itens('Treinamentos', plano.treinamentos) +
        itens('Indicadores', plano.indicadores),
    ),
    implantacao: tabela(
      'Implantação',
      ['Etapa', 'Quem faz', 'Até', 'Situação'],
      plano.implantacao.map(({ etapa, responsavel, prazo, feita }) =>
        linha(etapa, FORNECEDORES[responsavel], prazo && dataDoPapel(prazo), feita ? 'Feita' : 'Por fazer'),
      ),
    ),
    assinaturas: assinaturasDoPapel([{ nome: marca.empresa }, { nome: nomeDoCliente || 'Cliente' }]),
  }
  // The opening and the footer arrive already converted by `texto`, while the title is passed as
  // plain text. The callback lets the layout ask for a signature block for one signer at a time.
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: textoDoPapel(TIPO, 'titulo', vars),
    identificacao: contrato.numero,
    tituloJanela: `Ordem de serviço ${contrato.numero}`,
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinante => assinaturasDoPapel([assinante])),
    rodape: texto('rodape'),
    emitidoEm: hoje,
  })
}

/** Responde o que dizer à pessoa quando o papel não saiu. */
export function abrirOrdemDeServico({
  contrato,
  janela,
  ...dados
}: Omit<DadosDoPapel, 'contrato'> & { contrato: Contrato | null | undefined; janela?: Window | null }): string | null {
  // The caller may have opened the window beforehand, so it is closed here; otherwise the person
  // would be left with a window that never receives a paper.
  if (!contrato) {
    janela?.close()
    return 'Contrato não encontrado.'
  }
  return abrirPapel(papelDaOrdemDeServico({ contrato, ...dados }), 'a ordem de serviço', janela)
}
