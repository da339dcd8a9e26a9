/**
 * Declares, for each type of paper, the texts a company may reword, the sections of its body and
 * the variables its texts may cite. It is constant data: small builders fill in the repeated
 * fields, and DECLARACOES gathers the results under the type's key. Assembly in corpo.ts takes
 * from it the default order of the sections, the ids it accepts and which sections may be hidden.
 * The code that builds a paper has to use the same keys and ids, since nothing in the types links
 * the two sides.
 */
export interface DeclaracaoDeTexto {
  /**
   * Unique within its paper only: "abertura" exists in both the adjustment letter and the service
   * order, with different defaults, so a text is identified by type and key together. Keys are
   * also separate from section ids. In "termo-opcao-vt", "declaracao" names both a text and a
   * section, and hiding or moving a section goes by the section's id alone.
   */
  chave: string
  /**
   * Names the text for whoever edits it and is not the wording of the paper: "Título de quem
   * pagou" is the label, "Recebemos de" the default. It can be reworded without touching stored
   * data that goes by chave.
   */
  rotulo: string
  /**
   * May cite variables between double braces, and the names cited must be in the same paper's
   * variaveis. Signs around a variable belong to the text: {{percentual}} comes without its sign,
   * so the default writes "%" after it. One text can feed another: in "aviso-ferias", "comunicado"
   * cites {{abono}}, described as the sentence about the days sold, and "fraseAbono" in turn cites
   * {{dias_abono}}. That sentence therefore has to be filled in before the notice is.
   */
  padrao: string
  /**
   * In this table it goes together with the limit: true comes from paragrafo with 2000 characters,
   * false from linha with the default of 500. Defaults that contain line breaks, such as the
   * opening of "carta-reajuste", need it true.
   */
  multilinha: boolean
  /** 500 quando ausente. */
  max?: number
}

/**
 * One movable piece of the body. The builder of the paper supplies its HTML under the id, and
 * montarCorpoDoPapel throws if it receives an id that is not declared for the type. A new section
 * therefore has to be declared here as well as built.
 */
export interface SecaoDoCorpo {
  /**
   * Stored layouts refer to sections by this id, in both ordem and ocultas. After a rename, the
   * old id is discarded from both: the section goes back to just after its declared predecessor,
   * and one that was hidden prints again. Free blocks share the same space of ids, so a new
   * section that takes the id of a stored block causes that block to be dropped.
   */
  id: string
  /**
   * Never printed by the assembly, which uses only the id; a heading on the paper has to come in
   * the section's own HTML. In the receipt, "Quem pagou" is the label, while the text declared for
   * the title is "Recebemos de".
   */
  rotulo: string
  /** Não pode ser escondida. */
  fixa: boolean
}

/**
 * The three members do not depend on one another in size. "folha-ponto-manual" and
 * "carta-apresentacao" declare texts but no sections: their wording can change, but
 * montarCorpoDoPapel throws for them, because it refuses a type whose list of sections is empty.
 * Papers like these have to be put together some other way.
 */
export interface DeclaracaoDoPapel {
  /**
   * A type that covers several variants lists the texts of them all. "documento-disciplinar" has a
   * title and a declaration for the warning, for the suspension and for the return from the post,
   * so whoever builds the paper picks the pair that applies.
   */
  textos: readonly DeclaracaoDeTexto[]
  /**
   * The order here is the order of printing while the company has no layout of its own, so moving
   * an entry changes those papers at once. A stored layout keeps its own order and receives a new
   * section after its declared predecessor. In the receipt, a stored order of destaques,
   * recebemosDe, credito, composicao gets retencoes after composicao, at the end, although it is
   * declared before credito.
   */
  secoes: readonly SecaoDoCorpo[]
  /** O que os textos e os blocos livres podem citar entre chaves duplas, e o que cada nome quer dizer. */
  variaveis: Readonly<Record<string, string>>
}

/**
 * For titles and short phrases. It leaves max out, so the limit of 500 applies. A single line may
 * still carry variables and emphasis, as the one that opens each copy of "termo-rescisao" does.
 */
const linha = (chave: string, rotulo: string, padrao: string): DeclaracaoDeTexto => ({
  chave,
  rotulo,
  padrao,
  multilinha: false,
})
/**
 * For running text, where whoever edits may want line breaks. The 2000 characters are the same
 * limit that corpo.ts sets for a free text block, but the two numbers are written separately, so
 * changing one does not change the other.
 */
const paragrafo = (chave: string, rotulo: string, padrao: string): DeclaracaoDeTexto => ({
  chave,
  rotulo,
  padrao,
  multilinha: true,
  max: 2000,
})
/**
 * For a section the company may hide. Its HTML is still supplied by the builder and is dropped
 * only at assembly, so hiding it saves no work and does not excuse the builder from handling its
 * data.
 */
const secao = (id: string, rotulo: string): SecaoDoCorpo => ({ id, rotulo, fixa: false })
/**
 * Fixed means only that it cannot be hidden: it can still change place, and free blocks can go
 * before or after it. Normalizing a layout ignores an attempt to hide it, so turning a secao into
 * a fixa makes it print again even where a stored layout had hidden it. The choice is made paper
 * by paper: "assinaturas" is fixed in "termo-rescisao" but may be hidden in
 * "relatorio-ronda-alteracoes".
 */
const fixa = (id: string, rotulo: string): SecaoDoCorpo => ({ id, rotulo, fixa: true })

/**
 * Reserves the key "titulo", so it fits a paper once. Papers with one title per variant,
 * "desmobilizacao-custodia" and "documento-disciplinar", declare keys such as "tituloCustodia"
 * with linha instead. Code that handles any type cannot count on "titulo" being there.
 */
const titulo = (padrao: string) => linha('titulo', 'Título do papel', padrao)
/**
 * Built on paragrafo, so a footer may have several lines and up to 2000 characters, and it may
 * cite variables, as the one with {{emissao}} in "termo-opcao-vt" does. The key is not in every
 * paper: "carta-reajuste" has no footer text, and "desmobilizacao-custodia" has two under keys of
 * their own.
 */
const rodape = (padrao: string) => paragrafo('rodape', 'Rodapé', padrao)

/** Os textos e as seções que cada papel oferece para a empresa mudar. Quem monta o papel usa estas chaves. */
export const DECLARACOES: Readonly<Record<string, DeclaracaoDoPapel>> = {
  'recibo-recebimento': {
    textos: [
      titulo('Recibo'),
      linha('secaoRecebemosDe', 'Título de quem pagou', 'Recebemos de'),
      linha('secaoComposicao', 'Título da composição', 'Composição do valor'),
      linha('secaoRetencoes', 'Título das retenções', 'Retenções na fonte'),
      linha('creditoNaConta', 'Conta em que entrou', 'Valor creditado na conta {{conta}}.'),
      rodape('Este recibo vale para a fatura e para o valor indicados.'),
    ],
    secoes: [
      fixa('destaques', 'Valor, data e forma'),
      fixa('recebemosDe', 'Quem pagou'),
      secao('composicao', 'Composição do valor'),
      secao('retencoes', 'Retenções na fonte'),
      secao('credito', 'Conta em que entrou'),
    ],
    variaveis: {
      cliente: 'nome do cliente',
      fatura: 'número da fatura',
      valor: 'valor recebido',
      data: 'dia do recebimento',
      empresa: 'nome da empresa',
      conta: 'conta em que o valor entrou',
    },
  },
  'carta-reajuste': {
    textos: [
      titulo('Reajuste de contrato'),
      paragrafo(
        'abertura',
        'Abertura',
        'Prezados,\n\nComo prevê o contrato {{contrato}}, comunicamos o reajuste anual pelo {{indice}}, que acumulou {{percentual}}% no período de {{janela}}.',
      ),
      paragrafo(
        'fechamento',
        'Fechamento',
        'Os novos valores valem a partir de {{a_partir_de}}. As demais condições do contrato continuam as mesmas.\n\nFicamos à disposição para qualquer esclarecimento.',
      ),
      linha('saudacao', 'Despedida', 'Atenciosamente,'),
    ],
    secoes: [
      secao('referencia', 'Cliente e contrato'),
      secao('abertura', 'Abertura'),
      fixa('valores', 'Valores'),
      secao('fechamento', 'Fechamento'),
      fixa('assinatura', 'Assinatura'),
    ],
    variaveis: {
      cliente: 'nome do cliente',
      contrato: 'número do contrato',
      indice: 'índice do reajuste',
      empresa: 'nome da empresa',
      janela: 'os doze meses do índice (ex.: 03/2024 a 02/2025)',
      percentual: 'índice acumulado, sem o sinal de % (ex.: 4,62)',
      a_partir_de: 'dia em que o novo valor começa',
    },
  },
  'ordem-de-compra': {
    textos: [
      titulo('Ordem de compra'),
      linha('secaoDados', 'Título dos dados', 'Dados do pedido'),
      linha('secaoItens', 'Título dos itens', 'Itens'),
      paragrafo(
        'instrucaoFornecedor',
        'Instrução ao fornecedor',
        'Cite a ordem nº {{numero}} na nota fiscal e entregue em {{entrega}}. Mudança de preço, quantidade ou prazo precisa ser combinada com {{empresa}} antes da entrega.',
      ),
      linha('secaoObservacoes', 'Título das observações', 'Observações'),
      rodape('Ordem válida para os itens, preços e prazos indicados.'),
    ],
    secoes: [
      fixa('destaques', 'Fornecedor, valor e prazo'),
      secao('dados', 'Dados do pedido'),
      fixa('itens', 'Itens'),
      secao('instrucao', 'Instrução ao fornecedor'),
      secao('observacoes', 'Observações'),
    ],
    variaveis: {
      numero: 'número da ordem',
      fornecedor: 'nome do fornecedor',
      entrega: 'lugar da entrega',
      empresa: 'nome da empresa',
    },
  },
  'ordem-de-servico': {
    textos: [
      titulo('Ordem de serviço'),
      paragrafo(
        'abertura',
        'Abertura',
        'Esta ordem diz como **{{empresa}}** presta o serviço do contrato {{contrato}} a {{cliente}}. Uma via fica no posto, à vista da equipe.',
      ),
      rodape('Revisão {{revisao}} do plano do posto. Emitida em {{emissao}}.'),
    ],
    secoes: [
      fixa('destaques', 'Cliente, vigência e equipe'),
      secao('abertura', 'Abertura'),
      fixa('locais', 'Locais do serviço'),
      fixa('funcoes', 'Funções e horários'),
      secao('rotina', 'Rotina'),
      secao('epis', 'EPI e uniforme'),
      secao('material', 'Material e equipamentos'),
      secao('contatos', 'Contatos'),
      secao('sla', 'Prazos de atendimento'),
      secao('riscos', 'Riscos, prevenção e emergência'),
      secao('regras', 'Regras do cliente'),
      secao('exigencias', 'Documentos, treinamentos e indicadores'),
      secao('implantacao', 'Implantação'),
      fixa('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      cliente: 'nome do cliente',
      contrato: 'número do contrato',
      empresa: 'nome da empresa',
      revisao: 'número da revisão do plano',
      emissao: 'dia da emissão',
    },
  },
  'folha-ponto-manual': {
    textos: [
      titulo('Folha de ponto'),
      paragrafo(
        'orientacao',
        'Orientação de preenchimento',
        'Anote cada horário no momento em que ele acontece, à tinta e sem rasuras.',
      ),
      paragrafo(
        'declaracao',
        'Declaração',
        'Confirmo que os horários anotados nesta folha são os que trabalhei no período.',
      ),
      rodape('Registro manual da jornada (CLT, art. 74, § 2º).'),
    ],
    secoes: [],
    variaveis: {},
  },
  'termo-rescisao': {
    textos: [
      titulo('Termo de rescisão'),
      linha('textoDaVia', 'Linha que abre cada via', '**{{via}} via** — {{para}}'),
      linha('secaoContrato', 'Título do contrato', 'Contrato'),
      linha('secaoVerbas', 'Título das verbas', 'Verbas rescisórias'),
      linha('tituloDireitos', 'Título dos direitos', 'Direitos de quem sai'),
      paragrafo(
        'declaracaoQuitacao',
        'Declaração de quitação',
        'Declaro que recebi o valor líquido de **{{liquido}}**, referente às verbas discriminadas neste termo. A quitação vale apenas para essas verbas e esses valores (CLT, art. 477, § 2º).',
      ),
      rodape('As verbas são pagas em até dez dias do término do contrato (CLT, art. 477, § 6º).'),
    ],
    secoes: [
      fixa('destaques', 'Líquido, multa do FGTS e prazo'),
      fixa('contrato', 'Contrato'),
      fixa('verbas', 'Verbas rescisórias'),
      secao('direitos', 'Direitos de quem sai'),
      secao('avisos', 'Avisos'),
      fixa('declaracao', 'Declaração de quitação'),
      fixa('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      colaborador: 'nome de quem sai',
      desligamento: 'último dia trabalhado',
      empresa: 'nome da empresa',
      liquido: 'valor líquido a receber',
      via: '"1ª" ou "2ª"',
      para: '"Colaborador" ou "Empresa"; se a pessoa morreu, "Dependentes" ou "Empresa"',
    },
  },
  'desmobilizacao-custodia': {
    textos: [
      linha('tituloCustodia', 'Título da custódia', 'Termo de custódia de equipamentos'),
      linha('tituloDesmobilizacao', 'Título da desmobilização', 'Desmobilização do posto'),
      paragrafo(
        'alertaComPessoas',
        'Aviso dos itens com pessoas',
        'Itens desta lista que estão com pessoas da equipe: **{{quantidade}}**. Recolha-os antes da saída do posto.',
      ),
      paragrafo(
        'guardaCustodia',
        'Guarda dos itens',
        'Os itens desta lista são do contratante e ficam sob a guarda da empresa enquanto durar o contrato. O desgaste natural do uso não é dano.',
      ),
      paragrafo(
        'notaValores',
        'Nota sobre os valores',
        'Os valores são os de aquisição e servem para a conferência. Não são valor de mercado nem de indenização.',
      ),
      paragrafo(
        'declaraEmpresaCustodia',
        'Declaração da empresa na custódia',
        'Recebi os itens desta lista no estado indicado.',
      ),
      paragrafo(
        'declaraEmpresaRecolhimento',
        'Declaração da empresa no recolhimento',
        'Recolhi os itens desta lista no estado indicado.',
      ),
      paragrafo(
        'declaraClienteCustodia',
        'Declaração do cliente na custódia',
        'Entreguei os itens desta lista e confirmo o estado e os valores informados.',
      ),
      paragrafo(
        'declaraClienteDevolucao',
        'Declaração do cliente na devolução',
        'Recebi de volta os itens que são do cliente e conferi os que a empresa retirou.',
      ),
      paragrafo(
        'declaraClienteRetirada',
        'Declaração do cliente na retirada',
        'Conferi os itens desta lista e autorizo a retirada.',
      ),
      paragrafo(
        'declaraAutorizado',
        'Declaração de quem assina pelo cliente',
        'Declaro que posso assinar em nome do contratante.',
      ),
      paragrafo('rodapeCustodia', 'Rodapé da custódia', 'Uma via fica com o contratante e a outra com a empresa.'),
      paragrafo(
        'rodapeDesmobilizacao',
        'Rodapé da desmobilização',
        'Uma via fica com o contratante e a outra com a empresa.',
      ),
    ],
    secoes: [
      secao('destaques', 'Posto, itens e valores'),
      secao('alerta', 'Itens com pessoas'),
      fixa('itens', 'Itens'),
      secao('nota', 'Guarda e valores'),
      fixa('recusa', 'Falta de assinatura'),
      fixa('identidade', 'Código e versão'),
      fixa('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      posto: 'nome do posto',
      cliente: 'nome do cliente',
      codigo: 'código do documento',
      empresa: 'nome da empresa',
      quantidade: 'quantos itens estão com pessoas',
    },
  },
  'relatorio-ronda-alteracoes': {
    textos: [
      titulo('Alterações da ronda'),
      linha('secaoVoltas', 'Título das voltas', 'Voltas da ronda'),
      linha('semAlteracaoNaVolta', 'Volta sem alteração', 'Sem alteração'),
      paragrafo(
        'nenhumaAlteracao',
        'Noite sem alteração',
        'Nenhuma alteração registrada. As voltas desta data terminaram sem ocorrência.',
      ),
      linha('assinatura', 'Quem assina', 'Supervisão — {{empresa}}'),
      rodape('Horários, posições e fotos registrados pelo aparelho do vigilante durante a ronda.'),
    ],
    secoes: [
      secao('destaques', 'Ronda, data e totais'),
      secao('voltas', 'Voltas'),
      fixa('alteracoes', 'Alterações'),
      secao('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      ronda: 'nome da ronda',
      data: 'dia da ronda',
      cliente: 'nome do cliente',
      empresa: 'nome da empresa',
    },
  },
  'relatorio-trajeto': {
    textos: [
      titulo('Relatório de trajeto'),
      linha('secaoMapa', 'Título do mapa', 'Por onde passou'),
      linha('secaoLinhaDoTempo', 'Título da linha do tempo', 'Linha do tempo'),
      rodape(
        'Posições registradas pelo celular da pessoa em serviço. Uma parada é ficar 5 minutos ou mais num raio de 40 m.',
      ),
    ],
    secoes: [
      secao('destaques', 'Pessoa, período e totais'),
      fixa('mapa', 'Mapa'),
      fixa('linhaDoTempo', 'Linha do tempo'),
    ],
    variaveis: { pessoa: 'nome da pessoa', periodo: 'dias e horas do trajeto', empresa: 'nome da empresa' },
  },
  'aviso-ferias': {
    textos: [
      titulo('Aviso de férias'),
      linha('secaoColaborador', 'Título do colaborador', 'Colaborador'),
      linha('secaoPeriodo', 'Título do período aquisitivo', 'Período aquisitivo'),
      paragrafo(
        'comunicado',
        'Comunicado',
        'Comunicamos que as suas férias começam em **{{inicio}}** e terminam em **{{fim}}** ({{dias}} dias de descanso). O retorno ao trabalho é em **{{retorno}}**. A lei pede que este aviso seja entregue pelo menos {{antecedencia}} dias antes. {{abono}}',
      ),
      linha(
        'fraseAbono',
        'Frase dos dias vendidos',
        'Dias convertidos em abono pecuniário, a seu pedido: {{dias_abono}}.',
      ),
      paragrafo('declaracaoCiencia', 'Declaração de ciência', 'Estou ciente do período de férias deste aviso.'),
      linha('cargoEmpresa', 'Cargo de quem assina pela empresa', 'Pela empresa'),
      rodape('CLT, arts. 134, 135 e 145.'),
    ],
    secoes: [
      secao('colaborador', 'Colaborador'),
      secao('destaques', 'Datas e dias'),
      secao('periodo', 'Período aquisitivo'),
      fixa('comunicado', 'Comunicado'),
      fixa('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      colaborador: 'nome do colaborador',
      inicio: 'primeiro dia das férias',
      fim: 'último dia das férias',
      retorno: 'dia da volta ao trabalho',
      empresa: 'nome da empresa',
      dias: 'dias de descanso',
      abono: 'a frase dos dias vendidos, quando há',
      antecedencia: 'antecedência mínima do aviso, em dias',
      dias_abono: 'dias vendidos',
    },
  },
  'documento-disciplinar': {
    textos: [
      linha('tituloAdvertencia', 'Título da advertência', 'Advertência escrita'),
      paragrafo(
        'declaracaoAdvertencia',
        'Declaração da advertência',
        'Pelo fato descrito acima, o(a) colaborador(a) fica ADVERTIDO(A) por escrito. A repetição pode levar a penalidade mais grave (CLT, art. 482).',
      ),
      linha('tituloSuspensao', 'Título da suspensão', 'Comunicado de suspensão disciplinar'),
      paragrafo(
        'declaracaoSuspensao',
        'Declaração da suspensão',
        'Pelo fato descrito acima, o(a) colaborador(a) fica SUSPENSO(A) por {{dias_extenso}}. Os dias de suspensão não são trabalhados nem pagos (CLT, art. 474).',
      ),
      linha('tituloRegresso', 'Título do regresso', 'Comunicado de regresso e impedimento de retorno ao posto'),
      paragrafo(
        'declaracaoRegresso',
        'Declaração do regresso',
        'O(a) colaborador(a) sai do posto e fica IMPEDIDO(A) de retornar a ele, à disposição da empresa para nova lotação. É uma medida administrativa e, por si só, não é penalidade.',
      ),
      linha('secaoColaborador', 'Título do colaborador', 'Colaborador(a)'),
      linha('secaoFato', 'Título do fato', 'Fato'),
      paragrafo(
        'recusaEmAssinar',
        'Recusa em assinar',
        'Se o(a) colaborador(a) não quiser assinar, duas testemunhas assinam abaixo e confirmam que o documento foi lido a ele(a).',
      ),
      rodape('Uma via fica com a empresa e a outra com o(a) colaborador(a).'),
    ],
    secoes: [
      fixa('colaborador', 'Colaborador(a)'),
      fixa('fato', 'Fato'),
      fixa('periodo', 'Período da suspensão'),
      fixa('declaracao', 'Declaração'),
      secao('recusa', 'Recusa em assinar'),
      fixa('assinaturas', 'Assinaturas'),
      secao('testemunhas', 'Testemunhas'),
    ],
    variaveis: {
      colaborador: 'nome do(a) colaborador(a)',
      matricula: 'matrícula',
      data: 'dia do fato',
      empresa: 'nome da empresa',
      dias: 'número de dias da suspensão (ex.: 3)',
      dias_extenso: '"1 dia" ou "3 dias"',
    },
  },
  'termo-opcao-vt': {
    textos: [
      titulo('Termo de opção de vale-transporte'),
      linha('secaoIdentificacao', 'Título da identificação', 'Identificação'),
      linha('secaoMeios', 'Título dos meios de transporte', 'Meios de transporte'),
      linha('secaoDeclaracao', 'Título da declaração', 'Declaração'),
      paragrafo(
        'declaracao',
        'Declaração',
        'Opto pelo vale-transporte e declaro que uso os meios acima entre a minha casa e o trabalho. Comprometo-me a usar o benefício só nesse trajeto e a avisar a empresa quando mudar de endereço ou de condução. Autorizo o desconto previsto em lei. Sei que declaração falsa ou uso indevido é falta grave.',
      ),
      paragrafo(
        'declaracaoSemVale',
        'Declaração de quem não quer o vale',
        'Não quero o vale-transporte, que a empresa me ofereceu. Sei que posso pedi-lo a qualquer momento, por escrito.',
      ),
      rodape('Emitido em {{emissao}}. Lei nº 7.418/1985 e Decreto nº 10.854/2021.'),
    ],
    secoes: [
      secao('destaques', 'Custo, dias e desconto'),
      fixa('identificacao', 'Identificação'),
      fixa('meios', 'Meios de transporte'),
      fixa('declaracao', 'Declaração'),
      fixa('assinaturas', 'Assinaturas'),
    ],
    variaveis: {
      colaborador: 'nome do(a) colaborador(a)',
      local: 'local de trabalho',
      empresa: 'nome da empresa',
      emissao: 'dia da emissão',
    },
  },
  'carta-apresentacao': {
    textos: [
      titulo('Carta de apresentação'),
      linha('via1', 'Nome da primeira via', '1ª via — do cliente'),
      linha('via2', 'Nome da segunda via', '2ª via — da empresa'),
      linha('assinaturaEmpresa', 'Sob a assinatura da empresa', 'responsável pela empresa'),
      linha('assinaturaColaborador', 'Sob a assinatura do colaborador', 'colaborador(a)'),
      rodape('Carta de apresentação nº {{numero}}.'),
    ],
    secoes: [],
    variaveis: { numero: 'número da carta' },
  },
  'relatorio-visita-posto': {
    textos: [
      titulo('Relatório da visita de supervisão'),
      linha('secaoTempo', 'Título do tempo no local', 'Tempo no local'),
      linha('secaoPassos', 'Título dos passos', 'O que foi feito'),
      linha('secaoLinhaDoTempo', 'Título da linha do tempo', 'Linha do tempo'),
      linha('secaoFotos', 'Título das fotos pedidas', 'Fotos obrigatórias'),
      linha('secaoOcorrencias', 'Título das ocorrências', 'Ocorrências'),
      linha('secaoResumo', 'Título do resumo', 'Resumo da visita'),
      linha('secaoHistorico', 'Título das visitas anteriores', 'Visitas anteriores a este posto'),
      rodape(
        'Visita registrada no local, pelo aplicativo, com a posição do aparelho e fotos com data e hora. Emitido em {{emissao}}.',
      ),
    ],
    secoes: [
      fixa('local', 'Posto, cliente e supervisor'),
      fixa('tempo', 'Tempo no local'),
      fixa('passos', 'O que foi feito'),
      secao('resumo', 'Resumo da visita'),
      secao('ocorrencias', 'Ocorrências'),
      secao('linhaDoTempo', 'Linha do tempo'),
      secao('checklist', 'Checklist da visita'),
      secao('fotos', 'Fotos obrigatórias'),
      secao('historico', 'Visitas anteriores'),
      fixa('assinatura', 'Assinatura do responsável'),
    ],
    variaveis: {
      posto: 'nome do posto',
      cliente: 'nome do cliente',
      supervisor: 'nome do supervisor',
      data: 'dia da visita',
      empresa: 'nome da empresa',
      emissao: 'dia da emissão',
    },
  },
}
