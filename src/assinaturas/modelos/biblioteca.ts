/*
 * Holds the ready-made terms a company can copy into its own models, and works out which category
 * a saved model belongs to. Each body is built once, when the module loads, from paragraphs plus a
 * shared closing line. A copy remembers its origin just by id, so categoriaDoModelo looks the
 * category up here again on each call instead of reading it from the model. The ids therefore link
 * this list to saved data, while the order of the entries decides the order of the categories.
 */
import type { ModeloDeAssinatura } from '../tipos'
import { FECHO_DO_TEXTO } from './camposDaFicha'

/**
 * The id outlives the list: modeloDaBiblioteca saves it as daBiblioteca in the copy. Changing or
 * removing one leaves earlier copies without a match, and they then fall under DA_EMPRESA. The id
 * 'banco-de-horas' is also named in COM_A_EMPRESA, in modelo.ts, where it adds a second signing
 * role; renaming it in one place alone would drop that role from new copies.
 */
export interface ModeloDaBiblioteca extends Pick<ModeloDeAssinatura, 'id' | 'nome' | 'descricao' | 'modo'> {
  /**
   * Serves as a group name and as a folder name: a copy is filed under "Termos/" plus this text,
   * so "Jornada" leads to "Termos/Jornada". Entries are grouped by exact equality, so a different
   * accent or capital letter creates another category.
   */
  categoria: string
  /**
   * May differ from nome: nome labels the model in the library and lists, while this goes at the
   * top of the paper. "Entrega de EPI", for example, is headed "Termo de entrega de equipamento de
   * proteção individual".
   */
  titulo: string
  /**
   * Uses ** around bold passages and {{campo}} for values. A name found in CAMPOS_DA_FICHA is
   * filled by the system; one that is not there becomes a question for the sender. In
   * 'banco-de-horas', {{cpf}} comes from the person's data and {{dias_de_aviso}} is asked for. A
   * misspelt known name raises no alarm by itself: it just turns into one more free field, so
   * check new names against that table.
   */
  corpo: string
}

/**
 * Opens the terms in which the employee declares something. It ends in "declaro que:", so the
 * paragraphs after it have to read as its continuation, in the first person. Its five fields are
 * all in CAMPOS_DA_FICHA, so the opening adds no question for the sender. Terms agreed by both
 * sides, or addressed to the employee, write their own first paragraph instead.
 */
const QUEM_ASSINA = 'Eu, **{{nome}}**, CPF {{cpf}}, {{cargo}} da empresa **{{empresa}}**, CNPJ {{cnpj}}, declaro que:'

/**
 * Separates paragraphs with a blank line, the same convention the text editor explains to the
 * user. The closing brings its own blank line, so none is added before it: texto('A', 'B') gives
 * "A", "B" and then "{{cidade}}, {{data_extenso}}." as a third paragraph. An entry should not
 * write the place and date itself, or they would appear twice. Because {{cidade}} is one of the
 * company's fields, a body built here cites the company even when its own paragraphs do not.
 */
const texto = (...paragrafos: string[]): string => paragrafos.join('\n\n') + FECHO_DO_TEXTO

/** Textos-base: cada empresa copia o que quiser, e revê com o jurídico dela. */
export const BIBLIOTECA: readonly ModeloDaBiblioteca[] = [
  {
    id: 'prorrogacao-de-experiencia',
    nome: 'Prorrogação do contrato de experiência',
    descricao: 'Estende a experiência, que ao todo não passa de 90 dias.',
    modo: 'assinatura',
    categoria: 'Admissão',
    titulo: 'Prorrogação do contrato de experiência',
    corpo: texto(
      'A empresa **{{empresa}}**, CNPJ {{cnpj}}, e **{{nome}}**, CPF {{cpf}}, {{cargo}}, admitido(a) em {{admissao}}, prorrogam o contrato de experiência até **{{data_final}}**.',
      'O prazo inicial e esta prorrogação, somados, não passam de 90 dias (CLT, arts. 445 e 451). Continuando o trabalho depois dessa data, o contrato passa a valer por prazo indeterminado.',
      'As demais condições do contrato ficam como estão.',
    ),
  },
  {
    id: 'regulamento-interno',
    nome: 'Ciência do regulamento interno',
    descricao: 'Quem entra declara que recebeu e leu as regras da empresa.',
    modo: 'ciencia',
    categoria: 'Admissão',
    titulo: 'Ciência do regulamento interno',
    corpo: texto(
      QUEM_ASSINA,
      '1. Recebi o regulamento interno da empresa, li e pude tirar as minhas dúvidas.',
      '2. Sei que as regras valem também no posto em que eu estiver trabalhando, junto com as do cliente.',
      '3. Sei a quem recorrer quando tiver uma dúvida, uma queixa ou uma denúncia: **{{canal_de_contato}}**.',
    ),
  },
  {
    id: 'banco-de-horas',
    nome: 'Acordo individual de banco de horas',
    descricao: 'Compensação em até seis meses. Assinam o colaborador e a empresa.',
    modo: 'assinatura',
    categoria: 'Jornada',
    titulo: 'Acordo individual de banco de horas',
    corpo: texto(
      'A empresa **{{empresa}}**, CNPJ {{cnpj}}, e **{{nome}}**, CPF {{cpf}}, {{cargo}}, combinam o banco de horas, como permite o art. 59, § 5º, da CLT:',
      '1. As horas trabalhadas além da jornada entram no banco como crédito, e as que faltarem, como débito. A jornada não passa de dez horas num dia.',
      '2. O saldo é compensado em até **seis meses**. A folga é avisada com pelo menos {{dias_de_aviso}} dias de antecedência.',
      '3. As horas não compensadas nesse prazo são pagas como extras, com o adicional da lei ou da convenção coletiva, o que for maior.',
      '4. Saindo o colaborador antes da compensação, o crédito é pago na rescisão, pelo salário da data da saída.',
      '5. O saldo pode ser consultado a qualquer momento com o Departamento Pessoal.',
    ),
  },
  {
    id: 'mudanca-de-posto',
    nome: 'Comunicado de mudança de posto',
    descricao: 'Avisa o novo posto e a data, sem mudar o contrato.',
    modo: 'ciencia',
    categoria: 'Jornada',
    titulo: 'Comunicado de mudança de posto',
    corpo: texto(
      'Prezado(a) **{{nome}}**, {{cargo}},',
      'A partir de **{{a_partir_de}}** o seu posto de trabalho passa a ser **{{novo_posto}}**, no lugar de {{posto}}. O turno será **{{novo_turno}}**.',
      'O salário e as demais condições do contrato continuam os mesmos. Se o trajeto mudar, atualize o pedido de vale-transporte com o Departamento Pessoal.',
      '{{empresa}}',
    ),
  },
  {
    id: 'entrega-de-uniforme',
    nome: 'Entrega de uniforme',
    descricao: 'O que foi entregue, como cuidar e quando devolver.',
    modo: 'assinatura',
    categoria: 'Uniformes e equipamentos',
    titulo: 'Termo de entrega de uniforme',
    corpo: texto(
      QUEM_ASSINA,
      '1. Recebi, sem custo e em bom estado: **{{itens}}**.',
      '2. Uso o uniforme só a serviço, cuido dele e peço a troca quando se gastar.',
      '3. Devolvo as peças ao sair da empresa ou quando ela as trocar.',
      '4. Sei que a peça perdida ou estragada por mau uso pode ser descontada do salário, pelo valor dela e depois de ouvida a minha explicação (CLT, art. 462, § 1º). O desgaste normal não se desconta.',
    ),
  },
  {
    id: 'entrega-de-epi',
    nome: 'Entrega de EPI',
    descricao: 'Equipamentos de proteção, treinamento e dever de usar (NR-6).',
    modo: 'assinatura',
    categoria: 'Uniformes e equipamentos',
    titulo: 'Termo de entrega de equipamento de proteção individual',
    corpo: texto(
      QUEM_ASSINA,
      '1. Recebi, sem custo, os equipamentos de proteção: **{{equipamentos}}**.',
      '2. Fui orientado(a) e treinado(a) sobre o uso, a guarda e a conservação de cada um, como manda a NR-6.',
      '3. Uso o equipamento durante todo o trabalho a que ele se destina, cuido dele e aviso logo que não sirva mais.',
      '4. Sei que recusar o uso, sem motivo, é ato faltoso (CLT, art. 158).',
    ),
  },
  {
    id: 'entrega-de-equipamento',
    nome: 'Entrega de equipamento de trabalho',
    descricao: 'Celular, rádio, computador ou chave que fica com o colaborador.',
    modo: 'assinatura',
    categoria: 'Uniformes e equipamentos',
    titulo: 'Termo de responsabilidade por equipamento',
    corpo: texto(
      QUEM_ASSINA,
      '1. Recebi para o trabalho: **{{equipamento}}**, marca e modelo **{{marca_e_modelo}}**, no valor de {{valor}}.',
      '2. O equipamento é da empresa. Uso-o a serviço, não o empresto e aviso no mesmo dia se for perdido, furtado ou quebrar.',
      '3. Devolvo-o quando a empresa pedir e ao sair dela.',
      '4. Autorizo o desconto do prejuízo que eu causar por mau uso, depois de ouvida a minha explicação (CLT, art. 462, § 1º).',
    ),
  },
  {
    id: 'ordem-de-servico-de-seguranca',
    nome: 'Ordem de serviço de segurança',
    descricao: 'Os riscos da função e como se proteger deles (NR-1).',
    modo: 'ciencia',
    categoria: 'Conduta e segurança',
    titulo: 'Ordem de serviço sobre segurança e saúde no trabalho',
    corpo: texto(
      '**{{nome}}**, {{cargo}}, no posto {{posto}}:',
      'Riscos da função: {{riscos}}',
      'Como se proteger: {{cuidados}}',
      'Em caso de acidente, por menor que seja, avise na hora o seu líder e o Departamento Pessoal. Diante de um risco grave e iminente, pare o trabalho e avise: ninguém é punido por isso.',
      'Declaro que recebi esta orientação e pude tirar as minhas dúvidas.',
    ),
  },
  {
    id: 'uso-do-celular',
    nome: 'Regras de uso do celular no posto',
    descricao: 'Quando o celular pessoal pode ser usado no trabalho.',
    modo: 'ciencia',
    categoria: 'Conduta e segurança',
    titulo: 'Uso do celular no posto de trabalho',
    corpo: texto(
      'Prezado(a) **{{nome}}**,',
      '1. No posto, o celular pessoal fica guardado e no silencioso. Pode ser usado nos intervalos e numa emergência.',
      '2. O aparelho da empresa, e os aplicativos do trabalho no seu, usam-se sempre que o serviço pedir.',
      '3. Não se filma nem se fotografa o local do cliente, as pessoas ou os documentos, a não ser que o serviço peça.',
      '{{empresa}}',
    ),
  },
  {
    id: 'confidencialidade',
    nome: 'Termo de confidencialidade',
    descricao: 'Sigilo sobre a empresa, os clientes e as pessoas dos postos.',
    modo: 'assinatura',
    categoria: 'Conduta e segurança',
    titulo: 'Termo de confidencialidade',
    corpo: texto(
      QUEM_ASSINA,
      '1. Guardo segredo do que souber, pelo trabalho, sobre a empresa, os clientes e as pessoas que frequentam os postos: rotinas, senhas, chaves, imagens, documentos e valores.',
      '2. Uso essas informações só para o trabalho e não as copio nem as publico, também em redes sociais e grupos de mensagens.',
      '3. O dever continua depois que eu sair da empresa.',
      '4. Nada aqui me impede de denunciar um crime ou de falar com uma autoridade, com o sindicato ou com o meu advogado.',
    ),
  },
  {
    id: 'aviso-de-privacidade',
    nome: 'Aviso de privacidade do colaborador',
    descricao: 'Que dados a empresa guarda, para quê e por quanto tempo (LGPD).',
    modo: 'ciencia',
    categoria: 'Dados pessoais',
    titulo: 'Aviso de privacidade',
    corpo: texto(
      'Prezado(a) **{{nome}}**,',
      'A empresa **{{empresa}}** guarda os seus dados pessoais para cumprir a lei e o contrato de trabalho: registro, ponto, pagamento, benefícios, saúde ocupacional e segurança.',
      'Eles só são passados a quem precisa deles para isso: o governo, o banco, as operadoras de benefícios, a contabilidade e, no que for necessário, o cliente do posto. São guardados pelo tempo que a lei manda.',
      'Você pode pedir para ver, corrigir ou saber com quem foram divididos os seus dados (Lei 13.709/2018, art. 18). Fale com **{{encarregado_dos_dados}}**.',
    ),
  },
  {
    id: 'uso-de-imagem',
    nome: 'Autorização de uso de imagem',
    descricao: 'Fotos e vídeos do colaborador na divulgação da empresa.',
    modo: 'assinatura',
    categoria: 'Dados pessoais',
    titulo: 'Autorização de uso de imagem',
    corpo: texto(
      'Eu, **{{nome}}**, CPF {{cpf}}, autorizo a empresa **{{empresa}}**, CNPJ {{cnpj}}, a usar a minha imagem em fotos e vídeos feitos no trabalho, para **{{finalidade}}**.',
      'A autorização é gratuita e vale por {{prazo}}. Posso retirá-la quando quiser, por escrito, e a empresa deixa de fazer novas publicações. Não autorizar não traz nenhum prejuízo ao meu trabalho.',
    ),
  },
  {
    id: 'devolucao-de-materiais',
    nome: 'Devolução de materiais na saída',
    descricao: 'O que o colaborador devolveu ao deixar a empresa.',
    modo: 'assinatura',
    categoria: 'Desligamento',
    titulo: 'Termo de devolução de materiais',
    corpo: texto(
      'A empresa **{{empresa}}**, CNPJ {{cnpj}}, recebeu de **{{nome}}**, CPF {{cpf}}, matrícula {{matricula}}, os seguintes materiais: **{{materiais_devolvidos}}**.',
      'Ficou por devolver: {{itens_que_faltam}}.',
    ),
  },
]

/**
 * The group for models with no library entry behind them. It is not the category of an entry, so
 * it does not appear in CATEGORIAS_DA_BIBLIOTECA, and a list of filters made from that array alone
 * would not reach these models. Keep it different from the real categories, or the two groups
 * would merge in filtrarModelos.
 */
export const DA_EMPRESA = 'Da empresa'

/** Na ordem em que aparecem na biblioteca. */
export const CATEGORIAS_DA_BIBLIOTECA: readonly string[] = [...new Set(BIBLIOTECA.map(({ categoria }) => categoria))]

/**
 * A model with daBiblioteca 'uso-do-celular' gives "Conduta e segurança"; null, or an id that is
 * no longer in the list, gives DA_EMPRESA. Since the answer comes from the current list, moving an
 * entry to another category regroups the copies already saved, while the folder stored in each
 * copy stays as it was written.
 */
export const categoriaDoModelo = ({ daBiblioteca }: Pick<ModeloDeAssinatura, 'daBiblioteca'>): string =>
  BIBLIOTECA.find(({ id }) => id === daBiblioteca)?.categoria ?? DA_EMPRESA
