/*
 * Holds the catalogue of the texts a proposal can show, each with its default wording, its group
 * and where it appears. Small builders fill in the shared fields, the function blocks are derived
 * from FUNCOES_DA_PROPOSTA, and everything ends in BLOCOS_DE_TEXTO, which is indexed by id for
 * blocoDoTexto. The ids are the contract with the other modules: rewritten texts are stored under
 * them, and a sent proposal freezes each default under its id. Renaming one therefore detaches the
 * texts already saved for it, while changing a default reaches only proposals not yet sent and not
 * rewritten.
 */
import { FUNCOES_DA_PROPOSTA } from './funcoes'
import type { BlocoDeTexto } from './tipos'

export const MAX_TEXTO_DO_BLOCO = 2000
export const MAX_TITULO_DO_PAR = 160
export const MAX_ITENS_DO_BLOCO = 20
export const MAX_MARCA_DO_PAR = 20

/**
 * Kept as const so that Grupo is the union of these exact strings. Renaming a group here makes
 * each doDocumento call that still uses the old name fail to compile.
 */
export const GRUPOS_DE_TEXTO = [
  'Títulos das seções do documento',
  'Primeira página',
  'Condições comerciais',
  'Como trabalhamos',
  'O que cada função faz',
  'Medição, tecnologia e proteção',
  'Valor e escopo',
  'Apresentação',
] as const

type Grupo = (typeof GRUPOS_DE_TEXTO)[number]

/**
 * Takes the group first and returns a builder for it, so a run of blocks names its group once.
 * outros is spread last and overrides the defaults above it. A block whose padrao is an array must
 * therefore pass its own forma, 'lista' or 'pares', or it would stay marked as 'texto'.
 */
const doDocumento =
  (grupo: Grupo) =>
  (id: string, nome: string, padrao: BlocoDeTexto['padrao'], outros: Partial<BlocoDeTexto> = {}): BlocoDeTexto => ({
    id,
    grupo,
    nome,
    onde: 'documento',
    forma: 'texto',
    padrao,
    ocultavel: true,
    ...outros,
  })

/**
 * The name is built from the default wording, the id from the section: 'escopo' gives the id
 * titulo.escopo and the name "Título: O serviço, posto a posto". Rewording a title thus changes
 * its label too, but not the key its saved texts use. Without a condition, the quando key is left
 * out altogether.
 */
const titulo = (secao: string, padrao: string, quando?: string): BlocoDeTexto =>
  doDocumento('Títulos das seções do documento')(
    `titulo.${secao}`,
    `Título: ${padrao}`,
    padrao,
    quando ? { quando } : {},
  )

/**
 * The third argument is a sentence for people; nothing in this module evaluates it. When the rule
 * that shows a section changes, its sentence has to be changed by hand.
 */
const TITULOS_DAS_SECOES: readonly BlocoDeTexto[] = [
  titulo('escopo', 'O serviço, posto a posto'),
  titulo('dimensionamento', 'Por que são estas pessoas', 'quando o número de pessoas sai da escala do posto'),
  titulo('remuneracao', 'Quanto a equipe recebe', 'quando há adicionais, ou mais de um posto'),
  titulo('funcoes', 'Atribuições de', 'quando a proposta tem uma função do catálogo'),
  titulo('estrutura', 'Equipamentos que vêm com o serviço', 'quando a proposta tem equipamentos'),
  titulo('armamento', 'Regime de armamento', 'quando há posto armado ou com arma não letal'),
  titulo('convencao', 'Convenção coletiva', 'quando a proposta diz a convenção'),
  titulo('metodologia', 'Como o serviço começa'),
  titulo('medicao', 'Como medimos o serviço'),
  titulo('provaReal', 'O que já medimos', 'quando a operação tem números medidos'),
  titulo('protecao', 'O que protege quem contrata'),
  titulo('composicao', 'De que é feito o preço'),
  titulo('inclui', 'O que o valor inclui'),
  titulo('condicoes', 'Condições comerciais'),
]

const naPrimeiraPagina = doDocumento('Primeira página')
const nasCondicoes = doDocumento('Condições comerciais')
const comoTrabalhamos = doDocumento('Como trabalhamos')
const naMedicao = doDocumento('Medição, tecnologia e proteção')

/**
 * Each {{key}} must exist in CAMPOS_DE_SUBSTITUICAO, because preencherCampos erases the ones it
 * doesn't know. It also drops bold text that ends up empty: with no supervisor and no phone, "Quem
 * atende" would read "Quem cuida do seu contrato é ." and nothing more. In blocks of pairs,
 * rotulos names the columns in the order titulo, texto, marca, so only the indicators, which carry
 * a marca, have three labels.
 */
const BLOCOS_DO_DOCUMENTO: readonly BlocoDeTexto[] = [
  naPrimeiraPagina(
    'primeira.apresentacao',
    'Apresentação, depois da frase de abertura',
    'Esta proposta diz quem estará em cada posto, quanto cada pessoa recebe e de que é feito o preço.',
  ),
  naPrimeiraPagina(
    'primeira.supervisor',
    'Quem atende',
    'Quem cuida do seu contrato é **{{supervisor}}**. {{telefone}}',
    {
      quando: 'quando a proposta diz o supervisor',
    },
  ),

  nasCondicoes(
    'cond.reajuste',
    'Reajuste',
    'A mão de obra, na data-base da categoria, pelo índice da convenção coletiva. Os demais custos, a cada 12 meses, pelo IPCA.',
  ),
  nasCondicoes(
    'cond.postoDescoberto',
    'Posto descoberto',
    'O turno que ficar sem ninguém é descontado da fatura do mês.',
  ),
  nasCondicoes(
    'cond.substituicao',
    'Substituição',
    'Quem não se adaptar ao posto é substituído a pedido do contratante, sem custo.',
  ),
  nasCondicoes(
    'cond.vigencia',
    'Vigência',
    '{{prazo.meses}} meses a partir do início do serviço. Qualquer das partes pode encerrar com aviso de 30 dias.',
    { quando: 'quando a proposta tem prazo' },
  ),
  nasCondicoes(
    'cond.clausula',
    'Cláusula do preço',
    'Nos preços propostos estão incluídos todos os custos diretos e indiretos, encargos trabalhistas, previdenciários, fiscais e comerciais necessários à execução dos serviços, **nada mais sendo lícito pleitear a esse título.**',
  ),

  comoTrabalhamos(
    'dimensionamento.intro',
    'Dimensionamento: frase de entrada',
    'O número abaixo não é o que pedimos que você aceite: é o que a escala exige para o posto **nunca ficar descoberto**, incluindo férias, folga e falta.',
  ),
  comoTrabalhamos(
    'remuneracao.intro',
    'Remuneração: frase de entrada',
    'Salários e adicionais pagos à equipe — a base sobre a qual todos os encargos incidem. É daqui que se confere o piso da convenção.',
  ),
  comoTrabalhamos(
    'remuneracao.noturno',
    'Remuneração: adicional noturno',
    'O adicional noturno cobre as horas entre 22h e 5h com a hora reduzida de 52min30 (CLT, art. 73) — postos noturnos sem essa rubrica na proposta viram passivo do contratante pela responsabilidade subsidiária.',
    { quando: 'quando há posto à noite' },
  ),
  comoTrabalhamos(
    'armamento.armado',
    'Postos armados',
    'Os postos **armados** operam com vigilantes portando arma de fogo registrada, coldre, cinturão e colete balístico, sob autorização específica da Polícia Federal (Lei 14.967/2024). O seguro do contrato cobre a operação armada.',
    { quando: 'quando há posto armado' },
  ),
  comoTrabalhamos(
    'armamento.naoLetal',
    'Postos com arma não letal',
    'Os postos de **arma não letal** operam com equipamento de baixa letalidade e colete balístico.',
    { quando: 'quando há posto com arma não letal' },
  ),
  comoTrabalhamos(
    'convencao.frase',
    'Convenção: o reajuste',
    'Os valores desta proposta são reajustados na data-base da convenção, pelo índice nela definido — nunca por reajuste unilateral.',
    { quando: 'quando a proposta diz a convenção' },
  ),
  comoTrabalhamos(
    'metodologia.etapas',
    'Implantação: as etapas',
    [
      { titulo: 'Visita ao local', texto: 'O supervisor anda pelo posto e escreve a ordem de serviço com vocês.' },
      {
        titulo: 'Seleção e treinamento',
        texto: 'A equipe é escolhida para o posto e aprende as regras dele antes de assumir.',
      },
      {
        titulo: 'Início acompanhado',
        texto: 'O supervisor acompanha os primeiros {{dias.implantacao}} dias de serviço.',
      },
      {
        titulo: 'Rotina medida',
        texto: 'O relatório do mês chega até o dia {{dia.relatorio}}, com o que saiu da meta e o que foi feito.',
      },
    ],
    { forma: 'pares', rotulos: ['Etapa', 'O que acontece'] },
  ),

  naMedicao(
    'medicao.indicadores',
    'Os indicadores, a meta e a consequência',
    [
      { titulo: 'Posto coberto', texto: 'O turno descoberto é descontado da fatura.', marca: '100%' },
      { titulo: 'Pontualidade', texto: 'Abaixo da meta, a escala do posto é revista com vocês.', marca: '98%' },
      { titulo: 'Rondas feitas', texto: 'A ronda perdida é explicada no relatório do mês.', marca: '95%' },
      { titulo: 'Documentos em dia', texto: 'Sem os comprovantes do mês, a fatura pode esperar.', marca: '100%' },
      { titulo: 'Resposta do supervisor', texto: 'Passado o prazo, a diretoria assume o caso.', marca: '30 min' },
    ],
    { forma: 'pares', rotulos: ['Indicador', 'Se não for cumprida', 'Meta'] },
  ),
  naMedicao(
    'protecao.texto',
    'Proteção: o texto',
    'Quem contrata responde pelo que a prestadora deixa de pagar (Súmula 331 do TST). Por isso a prova de que tudo foi pago chega todo mês, com a fatura:',
  ),
  naMedicao(
    'protecao.documentos',
    'Proteção: os comprovantes',
    [
      'Folha de pagamento e comprovantes de quem esteve no posto',
      'Guias do FGTS e do INSS pagas',
      'Espelhos de ponto do mês',
      'Certidões negativas federal, trabalhista e do FGTS',
    ],
    { forma: 'lista' },
  ),
]

/**
 * flatMap accepts one block or an array of them, so a function with a legal basis yields two
 * blocks and one without yields a single block. familia goes into the id and must be unique in the
 * catalogue: with a repeated one, the later block would take the place of the earlier in the
 * lookup by id.
 */
const BLOCOS_DAS_FUNCOES: readonly BlocoDeTexto[] = FUNCOES_DA_PROPOSTA.flatMap(
  ({ familia, titulo, atribuicoes, base }) => {
    const bloco = doDocumento('O que cada função faz')
    const quando = `quando a proposta tem ${titulo.toLocaleLowerCase('pt-BR')}`
    // The spread gives the block its own array, so changing the block's list would not alter the
    // function catalogue.
    const dasAtribuicoes = bloco(`funcao.${familia}`, `${titulo} — atribuições`, [...atribuicoes], {
      forma: 'lista',
      quando,
    })
    return base
      ? [dasAtribuicoes, bloco(`funcao.${familia}.base`, `${titulo} — base legal`, base, { quando })]
      : dasAtribuicoes
  },
)

/**
 * The counterpart of doDocumento for slides, with the group and the place fixed. The same rule
 * holds: outros comes last, and a padrao made of pairs needs its forma passed in.
 */
const daApresentacao = (
  id: string,
  nome: string,
  padrao: BlocoDeTexto['padrao'],
  outros: Partial<BlocoDeTexto> = {},
): BlocoDeTexto => ({
  id,
  nome,
  padrao,
  grupo: 'Apresentação',
  onde: 'apresentacao',
  forma: 'texto',
  ocultavel: true,
  ...outros,
})

/**
 * The goals in slide.metas.itens repeat those of medicao.indicadores in the document: 100%
 * coverage, 98% punctuality, 95% of rounds, 30 minutes to answer. Nothing ties the two blocks
 * together, so a new goal has to be written in both, or the slides and the document will promise
 * different numbers.
 */
const BLOCOS_DA_APRESENTACAO: readonly BlocoDeTexto[] = [
  daApresentacao(
    'slide.capa.subtitulo',
    'Capa: o que é a proposta',
    'Quem fica em cada posto, quanto custa e do que é feito o preço.',
  ),
  daApresentacao('slide.abertura.titulo', 'Abertura: rótulo da frase', 'O que ouvimos de vocês'),
  daApresentacao(
    'slide.postos.legenda',
    'Postos: frase abaixo do título',
    'Cada posto com a escala, o turno e as pessoas que ele exige.',
  ),
  daApresentacao('slide.tecnologia.titulo', 'Tecnologia: título', 'O que acontece no posto, vocês veem no mesmo dia'),
  daApresentacao(
    'slide.tecnologia.cartoes',
    'Tecnologia: cartões',
    [
      {
        titulo: 'Ponto por reconhecimento facial',
        texto: 'Quem assumiu o posto e a que horas, com a foto da batida.',
      },
      { titulo: 'Ronda com coordenada', texto: 'Cada ponto visitado fica gravado com hora e lugar.' },
      { titulo: 'Portal do contratante', texto: 'Escala, rondas e ocorrências em {{portal}}, sem pedir relatório.' },
    ],
    { forma: 'pares', rotulos: ['Título', 'Explicação'] },
  ),
  daApresentacao('slide.metas.titulo', 'Metas: título', 'O que medimos, e a meta de cada número'),
  daApresentacao(
    'slide.metas.legenda',
    'Metas: frase abaixo do título',
    'O relatório com estes números chega até o dia {{dia.relatorio}} de cada mês.',
  ),
  daApresentacao(
    'slide.metas.itens',
    'Metas: indicador e meta',
    [
      { titulo: 'Posto coberto', texto: '100% dos turnos; a falta se cobre em até 2 horas' },
      { titulo: 'Pontualidade', texto: '98% das entradas até o horário' },
      { titulo: 'Rondas feitas', texto: '95% das previstas, com hora e coordenada' },
      { titulo: 'Resposta do supervisor', texto: 'em até 30 minutos, a qualquer hora' },
    ],
    { forma: 'pares', rotulos: ['Indicador', 'Meta'] },
  ),
]

/**
 * Written out in full because both builders default to a single place, while these two lists are
 * marked 'ambos'.
 */
const BLOCOS_DO_ESCOPO: readonly BlocoDeTexto[] = [
  {
    id: 'escopo.inclui',
    grupo: 'Valor e escopo',
    nome: 'O que está incluso no valor',
    onde: 'ambos',
    forma: 'lista',
    ocultavel: true,
    padrao: [
      'Salários, encargos e benefícios da convenção coletiva',
      'Cobertura de folgas, férias e faltas',
      'Uniforme completo e equipamento de proteção',
      'Supervisão do contrato, com visitas ao posto',
      'Ponto eletrônico e relatório mensal',
      'Treinamento de entrada e reciclagem obrigatória',
    ],
  },
  {
    id: 'escopo.naoInclui',
    grupo: 'Valor e escopo',
    nome: 'O que não está incluso no valor',
    onde: 'ambos',
    forma: 'lista',
    ocultavel: true,
    padrao: [
      'Obras e adequações na guarita',
      'Manutenção de portões e câmeras do local',
      'Horas extras pedidas fora da escala',
    ],
  },
]

/**
 * A block has to be in this list to exist for the rest of the program: blocoDoTexto finds only
 * what is here, and congelarProposta copies the defaults from here into the sent proposal. The
 * order is not that of GRUPOS_DE_TEXTO, since the "Medição, tecnologia e proteção" blocks come
 * before those of the functions.
 */
export const BLOCOS_DE_TEXTO: readonly BlocoDeTexto[] = [
  ...TITULOS_DAS_SECOES,
  ...BLOCOS_DO_DOCUMENTO,
  ...BLOCOS_DAS_FUNCOES,
  ...BLOCOS_DO_ESCOPO,
  ...BLOCOS_DA_APRESENTACAO,
]

/**
 * Built once, when the module loads. Map keeps the last entry of a repeated id, so a duplicate
 * would hide the earlier block without any error.
 */
const porId: ReadonlyMap<string, BlocoDeTexto> = new Map(BLOCOS_DE_TEXTO.map(bloco => [bloco.id, bloco]))

/**
 * An id that is not in the catalogue gives undefined, and callers must allow for it. In
 * camadaDeTextos there is then no default to compare with, so unless the layer below has the same
 * text, it counts as changed and is kept.
 */
export const blocoDoTexto = (id: string): BlocoDeTexto | undefined => porId.get(id)
