/*
 * Holds a catalogue of ready-made document templates and turns one of them, picked by id, into a
 * full document model. Small helper functions build the blocks when the module loads, so an entry
 * is plain data: text with {{...}} placeholders, signature sides, and questions whose answers fill
 * the placeholders that have no record prefix. Blocks are written without an id, and some block
 * objects are shared by several entries. The lookup therefore copies each block, numbers the
 * copies by position and hands the result to `normalizarModeloDeDocumento`. No placeholder is
 * replaced here.
 */
import type {
  AlvoDoModelo,
  BlocoDoTipo,
  FormatoDaPergunta,
  ModeloDeDocumento,
  PerguntaDoModelo,
  SetorDoModelo,
  TipoDeBloco,
  TipoDeDocumento,
} from '../modelo'
import { LADO_DA_EMPRESA, LOCAL_E_DATA } from '../modeloNovo'
import { normalizarModeloDeDocumento } from '../normalizar'

/**
 * The condition holds for any block type; it is there because a conditional type on a bare type
 * parameter is applied to each member of a union separately. `SemId<TipoDeBloco>` is thus a union
 * of blocks that each lost `id`. A plain `Omit` over the whole union would keep just the keys the
 * block types share, and a field such as `lados` would no longer type-check.
 */
type SemId<T extends TipoDeBloco> = T extends TipoDeBloco ? Omit<BlocoDoTipo<T>, 'id'> : never

export interface ModeloPronto {
  /**
   * Key of the lookup, and also what ends up in `referencia` on the model built from the entry. It
   * must be unique in the list, because the search stops at the first match and a second entry
   * with the same id could not be reached.
   */
  id: string
  nome: string
  tipo: TipoDeDocumento
  setor: SetorDoModelo
  descricao: string
  /**
   * Decides which records the placeholders may name. Entries for `colaborador` use
   * {{colaborador.*}}, those for `posto` use the post and its client, those for `contrato` use the
   * contract and its client, and `nenhum` entries take their own text from answers and
   * {{documento.numero}}. Changing the target of an entry means checking each placeholder in it.
   */
  alvo: AlvoDoModelo
  /**
   * May hold placeholders too, including answers: the receipt's title is "Recibo de {{valor}}".
   * When it is left out, the normalizer simply gets no `titulo` key.
   */
  titulo?: string
  vias?: 2
  rodape?: string
  /**
   * The order is the order of the document, and it also gives each block its id later on.
   */
  blocos: SemId<TipoDeBloco>[]
  /**
   * Each `chave` is the name of a placeholder in the same entry, so renaming one means renaming
   * the other. An answer in date or money format can also be asked for in words with a dot, as in
   * {{valor.extenso}}, while record fields have it in their own name, as in
   * {{contrato.valor_extenso}}.
   */
  campos?: PerguntaDoModelo[]
}

/**
 * Shared by reference among the entries that need it, so a change here reaches each signature
 * block where the employee signs.
 */
const LADO_DO_COLABORADOR = { nome: '{{colaborador.nome}}', detalhe: 'CPF {{colaborador.cpf}}' }
/**
 * The detail is the bare document number, with no "CPF" in front as the employee has; the contract
 * text also says just "inscrito sob o nº", so neither place commits to a kind of document.
 */
const LADO_DO_CLIENTE = { nome: '{{cliente.nome}}', detalhe: '{{cliente.documento}}' }
/**
 * An array, so it has to be spread into `assinam`. The service contract passes client, company and
 * `...TESTEMUNHAS`, which makes four sides. The detail is fixed text and not a placeholder, since
 * witnesses come from no record and no question.
 */
const TESTEMUNHAS = ['Testemunha 1', 'Testemunha 2'].map(nome => ({ nome, detalhe: 'nome e CPF' }))

/**
 * One object used by nearly the whole list. It must stay without an id and must not be changed in
 * place, or the change would show in each template that holds it.
 */
const localEData: SemId<'texto'> = { tipo: 'texto', texto: LOCAL_E_DATA, alinhamento: 'esquerda' }
/**
 * Paragraphs become one block, joined by a blank line: `texto('a', 'b')` gives "a\n\nb", and a
 * single argument comes out unchanged. It takes no condition, so a block that depends on an answer
 * is written as an object with `se`.
 */
const texto = (...paragrafos: string[]): SemId<'texto'> => ({ tipo: 'texto', texto: paragrafos.join('\n\n') })
/**
 * Joins paragraphs as `texto` does, but keeps the title apart. Titles are written without a
 * number, so clauses can be moved or inserted without editing the others.
 */
const clausula = (titulo: string, ...paragrafos: string[]): SemId<'clausula'> => ({
  tipo: 'clausula',
  titulo,
  texto: paragrafos.join('\n\n'),
})
/**
 * Keeps the sides in the order of the arguments. That order is chosen per entry: the payroll
 * deduction puts the employee first, the confidentiality term puts the company first.
 */
const assinam = (...lados: { nome: string; detalhe: string }[]): SemId<'assinaturas'> => ({
  tipo: 'assinaturas',
  lados,
})
/**
 * Rows come out in the order the keys are written, which JavaScript guarantees for names like
 * these. A label made only of digits, such as '2', would jump ahead of the others, and the same
 * label cannot appear twice in one table.
 */
const quadro = (linhas: Record<string, string>): SemId<'quadro'> => ({
  tipo: 'quadro',
  linhas: Object.entries(linhas).map(([rotulo, valor]) => ({ rotulo, valor })),
})
/**
 * `mais` is spread last, so it wins over the defaults: a question is required unless `{
 * obrigatorio: false }` is passed. To pass `mais`, the format has to be given as well, which is
 * why the `foro` question spells out 'texto'. Questions of format 'escolha' bring their `opcoes`
 * this way.
 */
const pergunta = (
  chave: string,
  rotulo: string,
  formato: FormatoDaPergunta = 'texto',
  mais: Partial<PerguntaDoModelo> = {},
): PerguntaDoModelo => ({ chave, rotulo, formato, obrigatorio: true, ...mais })

/**
 * Opens both the service contract and its termination, so an edit changes the two documents. It
 * relies on client and company placeholders, which suits entries whose target is `contrato`. It is
 * built at load time, so it has to stay below `texto`.
 */
const PARTES_DO_CONTRATO = texto(
  '**CONTRATANTE:** {{cliente.nome}}, inscrito sob o nº {{cliente.documento}}, com endereço em {{cliente.endereco}}.',
  '**CONTRATADA:** {{empresa.nome}}, CNPJ {{empresa.cnpj}}, com sede em {{empresa.endereco}}.',
)

/**
 * An optional question goes with a block whose `se` names its key. In the termination, `saldo` is
 * not required, and the "Saldo" clause carries `se: 'saldo'`, so an empty answer drops the clause
 * instead of leaving a sentence with a hole. When a question becomes optional, move its
 * placeholder into such a block. `readonly` stops the list from growing or shrinking elsewhere,
 * but does not freeze the entries themselves.
 */
export const modelosProntosDeDocumento: readonly ModeloPronto[] = [
  {
    id: 'declaracao-de-vinculo',
    nome: 'Declaração de vínculo empregatício',
    tipo: 'declaracao',
    setor: 'Departamento pessoal',
    descricao: 'Para banco, escola ou imobiliária: diz que a pessoa trabalha na empresa, e desde quando.',
    alvo: 'colaborador',
    blocos: [
      texto(
        'Declaramos, para os devidos fins, que **{{colaborador.nome}}**, CPF {{colaborador.cpf}}, RG {{colaborador.rg}}, trabalha nesta empresa desde {{colaborador.admissao_extenso}}, no cargo de {{colaborador.cargo}}.',
        'Por ser verdade, firmamos a presente declaração.',
      ),
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
  },
  {
    id: 'declaracao-de-renda',
    nome: 'Declaração de salário',
    tipo: 'declaracao',
    setor: 'Departamento pessoal',
    descricao: 'Diz o cargo, a admissão e o salário atual da pessoa.',
    alvo: 'colaborador',
    blocos: [
      texto('Declaramos, a pedido da própria pessoa, os dados do contrato de trabalho em vigor:'),
      quadro({
        Nome: '{{colaborador.nome}}',
        CPF: '{{colaborador.cpf}}',
        Cargo: '{{colaborador.cargo}}',
        Admissão: '{{colaborador.admissao}}',
        'Salário mensal': '{{colaborador.salario}} ({{colaborador.salario_extenso}})',
      }),
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
  },
  {
    id: 'declaracao-de-treinamento',
    nome: 'Declaração de treinamento',
    tipo: 'declaracao',
    setor: 'Segurança do trabalho',
    descricao: 'Comprova que a pessoa participou de um treinamento dado pela empresa.',
    alvo: 'colaborador',
    blocos: [
      texto(
        'Declaramos que **{{colaborador.nome}}**, CPF {{colaborador.cpf}}, participou do treinamento "{{treinamento}}", em {{dia}}, com carga de {{horas}} horas.',
      ),
      { tipo: 'texto', texto: 'Conteúdo: {{conteudo}}', se: 'conteudo' },
      localEData,
      assinam(LADO_DA_EMPRESA, LADO_DO_COLABORADOR),
    ],
    campos: [
      pergunta('treinamento', 'Nome do treinamento'),
      pergunta('dia', 'Dia do treinamento', 'data'),
      pergunta('horas', 'Carga horária', 'numero'),
      pergunta('conteudo', 'Conteúdo dado', 'longo', { obrigatorio: false }),
    ],
  },
  {
    id: 'carta-de-recomendacao',
    nome: 'Carta de recomendação',
    tipo: 'carta',
    setor: 'Departamento pessoal',
    descricao: 'Para quem saiu da empresa e procura outro trabalho.',
    alvo: 'colaborador',
    blocos: [
      texto(
        'A quem possa interessar,',
        '**{{colaborador.nome}}** trabalhou nesta empresa de {{colaborador.admissao}} a {{colaborador.desligamento}}, no cargo de {{colaborador.cargo}}. Nesse período cumpriu as suas funções com zelo e assiduidade, e nada temos que desabone a sua conduta.',
      ),
      { tipo: 'texto', texto: '{{observacao}}', se: 'observacao' },
      texto('Para qualquer referência, estamos à disposição pelo telefone {{empresa.telefone}}.'),
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('observacao', 'O que mais dizer da pessoa', 'longo', {
        obrigatorio: false,
        ajuda: 'Vazio, a carta sai sem esta parte.',
      }),
    ],
  },
  {
    id: 'termo-de-confidencialidade',
    nome: 'Termo de confidencialidade',
    tipo: 'termo',
    setor: 'Jurídico',
    descricao: 'O colaborador se compromete a guardar o que souber do trabalho e dos clientes.',
    alvo: 'colaborador',
    vias: 2,
    blocos: [
      texto(
        '**{{colaborador.nome}}**, CPF {{colaborador.cpf}}, {{colaborador.cargo}} de {{empresa.nome}}, CNPJ {{empresa.cnpj}}, assume os compromissos abaixo.',
      ),
      clausula(
        'O que é sigiloso',
        'São sigilosos os dados de clientes, colegas, moradores e visitantes, as imagens de câmeras, as senhas, as rotinas de segurança dos postos e tudo o que não for público.',
      ),
      clausula(
        'Compromisso',
        'O colaborador não copia, não fotografa, não publica e não conta a ninguém o que é sigiloso, a não ser quando o trabalho ou a lei o exigir.',
      ),
      clausula('Prazo', 'O compromisso vale durante o contrato de trabalho e continua depois dele.'),
      localEData,
      assinam(LADO_DA_EMPRESA, LADO_DO_COLABORADOR, ...TESTEMUNHAS),
    ],
  },
  {
    id: 'autorizacao-de-imagem',
    nome: 'Autorização de uso de imagem',
    tipo: 'autorizacao',
    setor: 'Jurídico',
    descricao: 'A pessoa permite, ou não, que a empresa use a sua foto e o seu nome.',
    alvo: 'colaborador',
    blocos: [
      texto(
        'Eu, **{{colaborador.nome}}**, CPF {{colaborador.cpf}}, autorizo {{empresa.nome}} a usar a minha imagem, sem custo, para {{finalidade}}, até {{ate.extenso}}.',
        'Sei que posso voltar atrás a qualquer momento, por escrito, e que isso não muda nada no meu contrato de trabalho.',
      ),
      localEData,
      assinam(LADO_DO_COLABORADOR),
    ],
    campos: [
      pergunta('finalidade', 'Para que será usada', 'escolha', {
        opcoes: ['comunicação interna', 'site e redes sociais da empresa', 'material de treinamento'],
      }),
      pergunta('ate', 'Até quando', 'data'),
    ],
  },
  {
    id: 'autorizacao-de-desconto',
    nome: 'Autorização de desconto em folha',
    tipo: 'autorizacao',
    setor: 'Departamento pessoal',
    descricao: 'A pessoa concorda com um desconto no salário, dividido em parcelas.',
    alvo: 'colaborador',
    vias: 2,
    blocos: [
      texto(
        'Eu, **{{colaborador.nome}}**, matrícula {{colaborador.matricula}}, CPF {{colaborador.cpf}}, autorizo {{empresa.nome}} a descontar do meu salário {{valor}} ({{valor.extenso}}), em {{parcelas}} parcela(s), a partir de {{primeira}}.',
        'Motivo: {{motivo}}.',
      ),
      {
        tipo: 'destaque',
        texto: 'O desconto só vale para o que foi escrito aqui, e respeita os limites da lei e da convenção coletiva.',
      },
      localEData,
      assinam(LADO_DO_COLABORADOR, LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('valor', 'Valor total', 'dinheiro'),
      pergunta('parcelas', 'Quantas parcelas', 'numero', { padrao: '1' }),
      pergunta('primeira', 'Primeiro desconto', 'data'),
      pergunta('motivo', 'Motivo do desconto'),
    ],
  },
  {
    id: 'termo-de-chaves',
    nome: 'Termo de entrega de chaves do posto',
    tipo: 'termo',
    setor: 'Operações',
    descricao: 'O cliente entrega à equipe as chaves, controles e senhas do posto.',
    alvo: 'posto',
    vias: 2,
    blocos: [
      texto(
        '{{cliente.nome}} entrega a {{empresa.nome}}, para uso da equipe do posto **{{posto.nome}}**, em {{posto.cidade}}, o que está descrito abaixo.',
      ),
      quadro({ 'O que foi entregue': '{{itens}}', 'Quem recebeu': '{{recebeu}}' }),
      texto('A equipe guarda tudo no posto, não faz cópias, e devolve quando o serviço acabar ou quando for pedido.'),
      localEData,
      assinam(LADO_DO_CLIENTE, LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('itens', 'O que foi entregue', 'longo', { ajuda: 'Chaves, controles, cartões: um em cada linha.' }),
      pergunta('recebeu', 'Quem recebeu'),
    ],
  },
  {
    id: 'comunicado-interno',
    nome: 'Comunicado interno',
    tipo: 'comunicado',
    setor: 'Geral',
    descricao: 'Um aviso para o mural ou para toda a equipe.',
    alvo: 'nenhum',
    titulo: 'Comunicado nº {{documento.numero}}',
    blocos: [
      { tipo: 'titulo', texto: '{{assunto}}', alinhamento: 'centro' },
      texto('{{mensagem}}'),
      { tipo: 'destaque', texto: '**Vale a partir de {{inicio}}.**', se: 'inicio' },
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('assunto', 'Assunto'),
      pergunta('mensagem', 'Mensagem', 'longo'),
      pergunta('inicio', 'Vale a partir de', 'data', { obrigatorio: false }),
    ],
  },
  {
    id: 'troca-de-equipe',
    nome: 'Aviso de mudança na equipe do posto',
    tipo: 'comunicado',
    setor: 'Operações',
    descricao: 'Avisa o cliente de quem sai e de quem entra no posto dele.',
    alvo: 'posto',
    blocos: [
      texto(
        'Para {{cliente.nome}}',
        'A/C {{cliente.contato}}',
        'Informamos que a equipe do posto **{{posto.nome}}** muda a partir de {{dia}}.',
      ),
      quadro({ Sai: '{{sai}}', Entra: '{{entra}}' }),
      { tipo: 'texto', texto: '{{motivo}}', se: 'motivo' },
      texto('Qualquer dúvida, fale conosco pelo telefone {{empresa.telefone}}.'),
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('dia', 'A partir de', 'data'),
      pergunta('sai', 'Quem sai'),
      pergunta('entra', 'Quem entra'),
      pergunta('motivo', 'Motivo', 'longo', { obrigatorio: false }),
    ],
  },
  {
    id: 'aviso-de-atraso',
    nome: 'Aviso de pagamento em atraso',
    tipo: 'carta',
    setor: 'Financeiro',
    descricao: 'Lembra o cliente de uma fatura vencida e dá um prazo para o pagamento.',
    alvo: 'cliente',
    blocos: [
      texto(
        'Para {{cliente.nome}}, {{cliente.documento}}',
        'Não localizamos o pagamento da fatura {{fatura}}, de {{valor}} ({{valor.extenso}}), vencida em {{vencimento}}.',
        'Pedimos que o pagamento seja feito até {{prazo}}. Se ele já foi feito, desconsidere este aviso e nos envie o comprovante por {{empresa.email}}.',
      ),
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('fatura', 'Número da fatura'),
      pergunta('valor', 'Valor em aberto', 'dinheiro'),
      pergunta('vencimento', 'Venceu em', 'data'),
      pergunta('prazo', 'Prazo para pagar', 'data'),
    ],
  },
  {
    id: 'aviso-de-reajuste',
    nome: 'Comunicado de reajuste do contrato',
    tipo: 'carta',
    setor: 'Comercial',
    descricao: 'Informa o novo valor mensal, com o índice que está no contrato.',
    alvo: 'contrato',
    blocos: [
      texto(
        'Para {{cliente.nome}}',
        'Conforme o contrato nº {{contrato.numero}}, o valor mensal dos serviços será reajustado pelo {{contrato.reajuste}} a partir de {{inicio}}.',
      ),
      quadro({ 'Valor atual': '{{contrato.valor}}', 'Novo valor': '{{novo_valor}} ({{novo_valor.extenso}})' }),
      { tipo: 'texto', texto: 'Memória de cálculo: {{calculo}}', se: 'calculo' },
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('novo_valor', 'Novo valor mensal', 'dinheiro'),
      pergunta('inicio', 'A partir de', 'data'),
      pergunta('calculo', 'Como se chegou ao valor', 'longo', { obrigatorio: false }),
    ],
  },
  {
    id: 'contrato-de-servicos',
    nome: 'Contrato de prestação de serviços',
    tipo: 'contrato',
    setor: 'Comercial',
    descricao: 'O contrato com o cliente, preenchido com o efetivo, o valor e os prazos do cadastro.',
    alvo: 'contrato',
    titulo: 'Contrato de prestação de serviços nº {{contrato.numero}}',
    vias: 2,
    blocos: [
      PARTES_DO_CONTRATO,
      clausula(
        'Objeto',
        'A CONTRATADA presta à CONTRATANTE serviços de {{contrato.descricao}}, com este efetivo: {{contrato.efetivo}}.',
        'Local dos serviços: {{contrato.enderecos}}.',
      ),
      clausula(
        'Valor e pagamento',
        'A CONTRATANTE paga {{contrato.valor}} ({{contrato.valor_extenso}}) por mês, até o dia {{contrato.vencimento}}.',
      ),
      clausula('Reajuste', 'O valor é reajustado a cada doze meses pelo {{contrato.reajuste}}.'),
      clausula(
        'Obrigações da contratada',
        'Manter a equipe treinada e uniformizada, cobrir as faltas, e pagar salários, benefícios e encargos de quem trabalha no posto.',
      ),
      clausula(
        'Obrigações da contratante',
        'Dar à equipe um local adequado de trabalho, informar os riscos que conhece, e tratar dos serviços só com a CONTRATADA.',
      ),
      clausula(
        'Prazo e fim do contrato',
        'O contrato começa em {{contrato.inicio}}. Qualquer das partes pode encerrá-lo com {{aviso}} dias de aviso, por escrito.',
      ),
      clausula('Foro', 'Fica eleito o foro de {{foro}}.'),
      localEData,
      assinam(LADO_DO_CLIENTE, LADO_DA_EMPRESA, ...TESTEMUNHAS),
    ],
    campos: [
      pergunta('aviso', 'Dias de aviso para encerrar', 'numero', { padrao: '30' }),
      pergunta('foro', 'Foro', 'texto', { ajuda: 'A cidade onde se resolve o que não se acertar.' }),
    ],
  },
  {
    id: 'encerramento-de-contrato',
    nome: 'Termo de encerramento de contrato',
    tipo: 'termo',
    setor: 'Comercial',
    descricao: 'As duas partes acertam o último dia dos serviços e o que ainda falta pagar.',
    alvo: 'contrato',
    vias: 2,
    blocos: [
      PARTES_DO_CONTRATO,
      clausula(
        'Encerramento',
        'As partes encerram o contrato nº {{contrato.numero}}, e o último dia dos serviços é {{ultimo_dia.extenso}}.',
      ),
      {
        tipo: 'clausula',
        titulo: 'Saldo',
        texto: 'Falta pagar {{saldo}} ({{saldo.extenso}}), até o vencimento da última fatura.',
        se: 'saldo',
      },
      clausula(
        'Quitação',
        'Pago o que estiver em aberto, as partes nada mais têm a cobrar uma da outra por este contrato.',
      ),
      localEData,
      assinam(LADO_DO_CLIENTE, LADO_DA_EMPRESA, ...TESTEMUNHAS),
    ],
    campos: [
      pergunta('ultimo_dia', 'Último dia dos serviços', 'data'),
      pergunta('saldo', 'O que falta pagar', 'dinheiro', { obrigatorio: false }),
    ],
  },
  {
    id: 'recibo',
    nome: 'Recibo',
    tipo: 'recibo',
    setor: 'Financeiro',
    descricao: 'Comprova que a empresa recebeu um valor.',
    alvo: 'nenhum',
    titulo: 'Recibo de {{valor}}',
    vias: 2,
    blocos: [
      texto('Recebemos de **{{quem_pagou}}** a quantia de {{valor}} ({{valor.extenso}}), referente a {{referente}}.'),
      { tipo: 'texto', texto: 'Forma de pagamento: {{forma}}.', se: 'forma' },
      localEData,
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('quem_pagou', 'Quem pagou'),
      pergunta('valor', 'Valor', 'dinheiro'),
      pergunta('referente', 'Referente a'),
      pergunta('forma', 'Forma de pagamento', 'escolha', {
        obrigatorio: false,
        opcoes: ['Pix', 'transferência', 'boleto', 'dinheiro'],
      }),
    ],
  },
  {
    id: 'ata-de-reuniao',
    nome: 'Ata de reunião',
    tipo: 'ata',
    setor: 'Diretoria',
    descricao: 'Quem esteve, o que se tratou e o que ficou decidido.',
    alvo: 'nenhum',
    titulo: 'Ata de reunião de {{dia}}',
    blocos: [
      quadro({ Dia: '{{dia.extenso}}', Participantes: '{{participantes}}', Assunto: '{{assunto}}' }),
      { tipo: 'titulo', texto: 'O que se tratou' },
      texto('{{tratado}}'),
      { tipo: 'titulo', texto: 'O que ficou decidido' },
      texto('{{decidido}}'),
      assinam(LADO_DA_EMPRESA),
    ],
    campos: [
      pergunta('dia', 'Dia da reunião', 'data'),
      pergunta('participantes', 'Participantes', 'longo'),
      pergunta('assunto', 'Assunto'),
      pergunta('tratado', 'O que se tratou', 'longo'),
      pergunta('decidido', 'O que ficou decidido', 'longo'),
    ],
  },
]

/** O modelo completo de um pronto, em rascunho, com a marca de onde veio. */
export function modeloProntoComoModelo(id: string): ModeloDeDocumento | null {
  // The comparison is exact, so a different case or a stray space finds nothing.
  const pronto = modelosProntosDeDocumento.find(modelo => modelo.id === id)
  // An unknown id is an ordinary outcome and gives null, which callers have to handle before using
  // the model.
  if (!pronto) return null
  // The copy matters: `localEData` and other blocks are shared, and writing the id into them would
  // let one template overwrite the number given by another. Ids count from 1, so the four blocks
  // of the receipt become `bloco-1` to `bloco-4`. They are unique within one model, not between
  // models, and inserting a block in the middle of an entry shifts the ids after it.
  const blocos = pronto.blocos.map((bloco, i) => ({ ...bloco, id: `bloco-${i + 1}` }))
  // `blocos` comes after the spread so that the numbered copies replace the ones without id. The
  // spread is shallow: `campos` goes in as the catalogue's own array. The entry's `id` travels
  // along as well, next to the same value in `referencia`.
  return normalizarModeloDeDocumento({ ...pronto, blocos, referencia: id })
}
