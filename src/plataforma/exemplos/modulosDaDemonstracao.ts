/** As salas que têm exemplos, pela pasta, com o nome que se lê no console. */
export const MODULOS_DA_DEMONSTRACAO = {
  afastamentos: 'Afastamentos, férias e rescisões',
  almoxarifado: 'Almoxarifado e patrimônio',
  assinaturas: 'Assinaturas',
  beneficios: 'Benefícios',
  cadastro: 'Empresas, clientes e colaboradores',
  campo: 'Checklists, visitas e chamados',
  comunicacao: 'Comunicação',
  contador: 'Central do Contador',
  convencoes: 'Convenções coletivas',
  documentos: 'Documentos e crachás',
  escalas: 'Postos e escalas',
  esocial: 'eSocial',
  eventos: 'Eventos',
  faturamento: 'Faturamento',
  financeiro: 'Financeiro',
  folha: 'Folha',
  frota: 'Frota',
  noites: 'Noites de evento',
  plataforma: 'Console da plataforma',
  ponto: 'Ponto',
  portal: 'Portal do colaborador',
  rondas: 'Rondas e escoltas',
  shell: 'Identidade visual',
  vendas: 'Vendas',
} as const

/**
 * The union follows the keys of the map, so a new folder needs just its line there. The function
 * that seeds demonstrations builds its accepted values from the same keys, so a renamed key makes
 * requests with the old name fail validation.
 */
export type ModuloDaDemonstracao = keyof typeof MODULOS_DA_DEMONSTRACAO
