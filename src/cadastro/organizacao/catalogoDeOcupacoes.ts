export interface Ocupacao {
  codigo: string
  titulo: string
  /** Como os cargos costumam se chamar, já na forma em que se comparam: sem acento, em minúsculas. */
  termos: readonly string[]
}

/** Um nome de cargo que a CBO não tem, ou que serve a várias ocupações. */
export interface TermoAmbiguo {
  termos: readonly string[]
  candidatos: readonly string[]
  maisUsado: string
  porque: string
}

const ocupacoes: readonly Ocupacao[] = [
  // Vigilância e portaria
  { codigo: '517330', titulo: 'Vigilante', termos: ['vigilante', 'vigilante patrimonial', 'guarda patrimonial'] },
  { codigo: '517305', titulo: 'Vigilante de proteção de aeroporto', termos: ['vigilante de aeroporto'] },
  { codigo: '517310', titulo: 'Agente de segurança', termos: ['agente de seguranca', 'seguranca de eventos'] },
  { codigo: '517325', titulo: 'Vigia portuário', termos: ['vigia portuario'] },
  { codigo: '517420', titulo: 'Vigia', termos: ['vigia', 'vigia noturno'] },
  { codigo: '517410', titulo: 'Porteiro de edifícios', termos: ['porteiro', 'porteira'] },
  {
    codigo: '517415',
    titulo: 'Agente de portaria',
    termos: ['agente de portaria', 'auxiliar de portaria', 'controlador de acesso', 'controladora de acesso'],
  },
  {
    codigo: '517425',
    titulo: 'Fiscal de loja',
    termos: ['fiscal de loja', 'fiscal de piso', 'fiscal de salao', 'fiscal de prevencao de perdas'],
  },
  {
    codigo: '510310',
    titulo: 'Supervisor de vigilantes',
    termos: [
      'supervisor de vigilantes',
      'supervisor de vigilancia',
      'supervisor de seguranca',
      'supervisora de vigilancia',
      'supervisora de seguranca',
      'inspetor de seguranca',
      'inspetor de vigilancia',
      'fiscal de posto',
    ],
  },
  {
    codigo: '951315',
    titulo: 'Monitor de sistemas eletrônicos de segurança interno',
    termos: ['monitor interno de alarmes'],
  },
  {
    codigo: '951320',
    titulo: 'Monitor de sistemas eletrônicos de segurança externo',
    termos: ['monitor externo de alarmes'],
  },

  // Bombeiros e segurança do trabalho
  { codigo: '517110', titulo: 'Bombeiro civil', termos: ['bombeiro civil', 'bombeira civil'] },
  {
    codigo: '510305',
    titulo: 'Supervisor de bombeiros',
    termos: ['supervisor de bombeiros', 'lider de bombeiros', 'bombeiro civil lider'],
  },
  {
    codigo: '351605',
    titulo: 'Técnico em segurança do trabalho',
    termos: [
      'tecnico em seguranca do trabalho',
      'tecnico de seguranca do trabalho',
      'tecnica de seguranca do trabalho',
    ],
  },
  { codigo: '517120', titulo: 'Brigadista florestal', termos: ['brigadista florestal'] },
  { codigo: '782320', titulo: 'Condutor de ambulância', termos: ['condutor de ambulancia', 'motorista de ambulancia'] },

  // Limpeza e conservação
  {
    codigo: '514320',
    titulo: 'Faxineiro',
    termos: [
      'faxineiro',
      'faxineira',
      'auxiliar de limpeza',
      'servente de limpeza',
      'agente de limpeza',
      'agente de asseio',
    ],
  },
  { codigo: '514305', titulo: 'Limpador de vidros', termos: ['limpador de vidros', 'lavador de vidros'] },
  { codigo: '514315', titulo: 'Limpador de fachadas', termos: ['limpador de fachadas', 'limpador de fachada'] },
  { codigo: '514330', titulo: 'Limpador de piscinas', termos: ['limpador de piscinas', 'piscineiro'] },
  { codigo: '514215', titulo: 'Varredor de rua', termos: ['varredor de rua', 'varredor', 'gari'] },
  { codigo: '519935', titulo: 'Lavador de veículos', termos: ['lavador de veiculos', 'lavador de carros'] },
  { codigo: '622010', titulo: 'Jardineiro', termos: ['jardineiro', 'jardineira', 'auxiliar de jardinagem'] },
  { codigo: '514120', titulo: 'Zelador de edifício', termos: ['zelador', 'zeladora'] },
  { codigo: '514110', titulo: 'Garagista', termos: ['garagista', 'manobrista'] },
  { codigo: '514105', titulo: 'Ascensorista', termos: ['ascensorista'] },

  // Manutenção
  {
    codigo: '514310',
    titulo: 'Auxiliar de manutenção predial',
    termos: ['auxiliar de manutencao predial', 'auxiliar de manutencao'],
  },
  {
    codigo: '514325',
    titulo: 'Trabalhador da manutenção de edificações',
    termos: ['oficial de manutencao predial', 'oficial de manutencao'],
  },
  {
    codigo: '951105',
    titulo: 'Eletricista de manutenção eletroeletrônica',
    termos: ['eletricista de manutencao'],
  },
  {
    codigo: '715615',
    titulo: 'Eletricista de instalações',
    termos: ['eletricista de instalacoes', 'eletricista instalador'],
  },
  { codigo: '724110', titulo: 'Encanador', termos: ['encanador', 'bombeiro hidraulico'] },
  { codigo: '716610', titulo: 'Pintor de obras', termos: ['pintor de obras'] },
  { codigo: '715210', titulo: 'Pedreiro', termos: ['pedreiro'] },

  // Atendimento, copa e eventos
  { codigo: '422105', titulo: 'Recepcionista, em geral', termos: ['recepcionista'] },
  { codigo: '422120', titulo: 'Recepcionista de hotel', termos: ['recepcionista de hotel'] },
  { codigo: '422205', titulo: 'Telefonista', termos: ['telefonista'] },
  { codigo: '513425', titulo: 'Copeiro', termos: ['copeiro', 'copeira'] },
  { codigo: '513430', titulo: 'Copeiro de hospital', termos: ['copeiro de hospital', 'copeira hospitalar'] },
  { codigo: '513405', titulo: 'Garçom', termos: ['garcom', 'garconete'] },
  { codigo: '513415', titulo: 'Cumim', termos: ['cumim', 'auxiliar de garcom'] },
  { codigo: '513420', titulo: 'Barman', termos: ['barman', 'bartender'] },
  { codigo: '513205', titulo: 'Cozinheiro geral', termos: ['cozinheiro', 'cozinheira'] },
  {
    codigo: '513505',
    titulo: 'Auxiliar nos serviços de alimentação',
    termos: ['auxiliar de cozinha', 'ajudante de cozinha'],
  },
  { codigo: '513315', titulo: 'Camareiro de hotel', termos: ['camareiro', 'camareira'] },
  { codigo: '354820', titulo: 'Organizador de evento', termos: ['organizador de eventos', 'produtor de eventos'] },
  { codigo: '516210', titulo: 'Cuidador de idosos', termos: ['cuidador de idosos', 'cuidadora de idosos'] },

  // Escritório e apoio
  { codigo: '411010', titulo: 'Assistente administrativo', termos: ['assistente administrativo'] },
  {
    codigo: '411005',
    titulo: 'Auxiliar de escritório',
    termos: ['auxiliar administrativo', 'auxiliar de escritorio'],
  },
  {
    codigo: '411030',
    titulo: 'Auxiliar de pessoal',
    termos: ['auxiliar de pessoal', 'auxiliar de departamento pessoal', 'assistente de departamento pessoal'],
  },
  {
    codigo: '252405',
    titulo: 'Analista de recursos humanos',
    termos: ['analista de recursos humanos', 'analista de rh'],
  },
  { codigo: '142210', titulo: 'Gerente de departamento pessoal', termos: ['gerente de departamento pessoal'] },
  { codigo: '142205', titulo: 'Gerente de recursos humanos', termos: ['gerente de recursos humanos', 'gerente de rh'] },
  { codigo: '142105', titulo: 'Gerente administrativo', termos: ['gerente administrativo'] },
  { codigo: '142115', titulo: 'Gerente financeiro', termos: ['gerente financeiro'] },
  { codigo: '410105', titulo: 'Supervisor administrativo', termos: ['supervisor administrativo'] },
  { codigo: '414105', titulo: 'Almoxarife', termos: ['almoxarife', 'auxiliar de almoxarifado'] },
  { codigo: '414125', titulo: 'Estoquista', termos: ['estoquista'] },
  { codigo: '354205', titulo: 'Comprador', termos: ['comprador', 'compradora'] },
  { codigo: '412205', titulo: 'Contínuo', termos: ['continuo', 'mensageiro', 'office boy'] },
  { codigo: '519110', titulo: 'Motofretista', termos: ['motofretista', 'motoboy'] },
  {
    codigo: '782305',
    titulo: 'Motorista de carro de passeio',
    termos: ['motorista particular', 'motorista executivo'],
  },
  {
    codigo: '782310',
    titulo: 'Motorista de furgão ou veículo similar',
    termos: ['motorista de furgao', 'motorista de kombi', 'motorista entregador'],
  },
  {
    codigo: '782510',
    titulo: 'Motorista de caminhão (rotas regionais e internacionais)',
    termos: ['motorista de caminhao'],
  },
]

const ambiguos: readonly TermoAmbiguo[] = [
  {
    termos: ['asg', 'auxiliar de servicos gerais', 'servicos gerais', 'servente'],
    candidatos: ['514320', '514325', '514310'],
    maisUsado: '514320',
    porque: '“Serviços gerais” não é uma ocupação da CBO: quem limpa é faxineiro; quem conserta é da manutenção.',
  },
  {
    termos: ['seguranca'],
    candidatos: ['517330', '517310'],
    maisUsado: '517330',
    porque: 'Com curso e carteira da Polícia Federal é vigilante; sem eles, é agente de segurança.',
  },
  {
    termos: ['brigadista', 'bombeiro'],
    candidatos: ['517110', '517120'],
    maisUsado: '517110',
    porque: 'Em prédios e eventos é bombeiro civil; na mata é brigadista florestal.',
  },
  {
    termos: ['operador de cftv', 'operador de monitoramento', 'monitoramento', 'cftv'],
    candidatos: ['951315', '951320'],
    maisUsado: '951315',
    porque: 'A CBO separa quem monitora de dentro do local de quem atende os alarmes de fora.',
  },
  {
    termos: ['supervisor', 'supervisora', 'encarregado', 'encarregada', 'lider'],
    candidatos: ['510310', '410105', '510305'],
    maisUsado: '510310',
    porque: 'A CBO não tem a chefia sozinha: o código é o da equipe que a pessoa chefia.',
  },
  {
    termos: ['coordenador', 'coordenadora'],
    candidatos: ['410105', '510310', '142105'],
    maisUsado: '410105',
    porque: 'A CBO não tem o coordenador sozinho: o código depende do que a pessoa coordena.',
  },
  {
    termos: ['gerente'],
    candidatos: ['142105', '142115', '142205'],
    maisUsado: '142105',
    porque: 'O código é o da área que a pessoa gerencia.',
  },
  {
    termos: ['motorista', 'condutor'],
    candidatos: ['782305', '782310', '782510'],
    maisUsado: '782305',
    porque: 'O código depende do veículo: carro, furgão ou caminhão.',
  },
  {
    termos: ['eletricista'],
    candidatos: ['951105', '715615'],
    maisUsado: '951105',
    porque: 'Manter o que existe é uma ocupação; instalar é outra.',
  },
]

export const catalogoDeOcupacoes = { ocupacoes, ambiguos }

const titulos = new Map(ocupacoes.map(({ codigo, titulo }) => [codigo, titulo]))

/** Os seis algarismos do código, ou nulo quando o texto não é um. */
export function codigoDaCbo(texto: unknown): string | null {
  const digitos = String(texto ?? '').replace(/\D/g, '')
  return digitos.length === 6 ? digitos : null
}

export const tituloDoCbo = (codigo: unknown): string | null => titulos.get(codigoDaCbo(codigo) ?? '') ?? null
