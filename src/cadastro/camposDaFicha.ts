/*
 * Holds the catalogue of what an employee record stores: how each field is labelled, grouped and
 * formatted, and whom it belongs to. The table is a plain literal checked against the record's
 * types, so a field added to those types without a row here stops compilation. When the module
 * loads, the table becomes a map that fills in the default format, and the exported name lists are
 * filtered from that map. The types of the typed-in fields come from the same literal, which keeps
 * the compile-time and runtime views on one source. Nested values have rows of their own, under
 * dotted names.
 */
import {
  categoriasDeTrabalhador,
  contratacoesDeAprendiz,
  grausDeInstrucao,
  type ItemDoDominio,
  racasCores,
  sexos,
  temposParciais,
  tiposDeJornada,
} from './dominios'
import type { EsocialDaFicha, Funcionario } from './tipos'
import { vinculosDoCadastro } from './vinculo'

/**
 * Closed set, so a misspelt format in the table fails to compile. No row writes 'texto': it is
 * what a row without a format receives when the map is built, as happens with nome or matricula.
 */
export type FormatoDoCampo =
  | 'texto'
  | 'simnao'
  | 'marca'
  | 'data'
  | 'instante'
  | 'dinheiro'
  | 'cpf'
  | 'empresa'
  | 'perfil'
  | 'cnpj'
  | 'dominio'
  | 'pct'
  | 'minutos'
  | 'dias'
  | 'adicional'
  | 'foto'
  | 'arquivo'
  | 'lista'
  | 'oculto'

/**
 * Com quem o campo vai quando duas fichas da mesma pessoa se juntam: com a pessoa, só para outra ficha do mesmo contrato,
 * ou nunca. O que é do servidor também não vai, e nenhuma página o grava.
 */
type DonoDoCampo = 'pessoa' | 'contrato' | 'ficha' | 'servidor'

/**
 * What is needed to show a value, with no owner. It is enough for a piece such as
 * 'valeTransporte.trechos', which lives inside valeTransporte, and that parent row states the
 * owner.
 */
interface ParteDoCampo {
  /**
   * Has to make sense alone, since a piece can be read apart from its parent. That is why the
   * pieces of beneficioExcecao repeat "Exceção do perfil" before their own name.
   */
  rotulo: string
  /**
   * Both a heading and a selector: the bank and address lists at the end of the module compare
   * this text exactly. It is a free string, so rewording 'Endereço' in the rows alone would
   * compile and leave that list empty.
   */
  secao: string
  /** Sem ele, texto. */
  formato?: FormatoDoCampo
  /**
   * Pairs of code and text for turning a stored code into words. The type does not tie it to the
   * 'dominio' format, so a new row with that format and no list would still compile; the existing
   * ones all bring theirs.
   */
  dominio?: readonly ItemDoDominio[]
  /** O que há dentro deste campo é técnico. */
  pedacosInternos?: true
}

/**
 * A row for a whole stored field, where naming the owner is compulsory. Forgetting it on a
 * top-level field, or on a direct child of esocial, is a compile error.
 */
interface CampoDaFicha extends ParteDoCampo {
  /**
   * Independent of the section. Cargo, setor and admissao appear under 'Contrato' yet belong to
   * 'pessoa', while salarioCentavos appears under 'Pagamento' and belongs to 'contrato'. Moving a
   * row to another section therefore does not change what happens to it when records are joined.
   */
  dono: DonoDoCampo
  /** Um número que a ficha edita como texto; no formulário, o nome dele não tem "Centavos". */
  digitado?: true
}

/** O que todo registro tem, e não é dado da pessoa. */
const CARIMBOS = ['id', 'anteriores', 'demo', 'criadoEm', 'atualizadoEm'] as const satisfies (keyof Funcionario)[]
/**
 * Typed as a set of plain strings so that an arbitrary field name can be looked up without a cast.
 * The tuple behind it keeps its literal names, which the next type subtracts, so one list serves
 * both the runtime check and the compile-time exclusion.
 */
export const CARIMBOS_DA_FICHA: ReadonlySet<string> = new Set(CARIMBOS)

/**
 * The names that must have a row: the record's own keys without the stamps, plus each key of the
 * eSocial block under its prefix. A new key "x" in EsocialDaFicha would make 'esocial.x'
 * compulsory.
 */
type CampoGuardado = Exclude<keyof Funcionario, (typeof CARIMBOS)[number]> | `esocial.${keyof EsocialDaFicha}`
/**
 * The Record half demands a row with an owner for each stored field. The index half also admits
 * dotted names, with or without an owner, and its pattern accepts deeper ones such as
 * 'esocial.jornada.tpJornada'. A name with no dot that is not a stored field is still rejected,
 * which catches typing errors and rows left behind after a field is removed. For 'esocial.sexo'
 * both halves apply, so the owner remains compulsory.
 */
type Campos = Record<CampoGuardado, CampoDaFicha> & { [parte: `${string}.${string}`]: ParteDoCampo | CampoDaFicha }

/**
 * The contract types use valor and rotulo, while a domain item uses codigo and texto. Renaming
 * them here lets vinculo be read like the other coded fields, and a type added to the source list
 * appears without touching this module.
 */
const VINCULOS = vinculosDoCadastro.map(({ valor, rotulo }) => ({ codigo: valor, texto: rotulo }))
/**
 * Declared before the table because the 'trabalhoRemoto.regime' row reads it while the literal is
 * being built. The codes are what is matched against the stored value; only the texts can be
 * reworded freely.
 */
const REGIMES_REMOTOS: readonly ItemDoDominio[] = [
  { codigo: 'hibrido', texto: 'Híbrido' },
  { codigo: 'integral', texto: 'Integral' },
]

/** Uma linha para cada campo, e para as partes dele que se leem à parte, na ordem em que a ficha e o histórico as mostram. */
const CAMPOS = {
  nome: { rotulo: 'Nome', secao: 'Identificação', dono: 'pessoa' },
  matricula: { rotulo: 'Matrícula', secao: 'Identificação', dono: 'contrato' },
  cpf: { rotulo: 'CPF', secao: 'Identificação', formato: 'cpf', dono: 'pessoa' },
  rg: { rotulo: 'RG', secao: 'Identificação', dono: 'pessoa' },
  rgOrgao: { rotulo: 'Órgão emissor do RG', secao: 'Identificação', dono: 'pessoa' },
  pis: { rotulo: 'PIS / NIS', secao: 'Identificação', dono: 'pessoa' },
  fotoUrl: { rotulo: 'Foto', secao: 'Identificação', formato: 'foto', dono: 'pessoa' },
  tel: { rotulo: 'Telefone', secao: 'Identificação', dono: 'pessoa' },
  celular: { rotulo: 'Celular', secao: 'Identificação', dono: 'pessoa' },
  email: { rotulo: 'E-mail', secao: 'Identificação', dono: 'pessoa' },
  juntouFichas: { rotulo: 'Fichas juntadas a esta', secao: 'Identificação', formato: 'lista', dono: 'servidor' },
  dataNasc: { rotulo: 'Nascimento', secao: 'Dados pessoais', formato: 'data', dono: 'pessoa' },
  estadoCivil: { rotulo: 'Estado civil', secao: 'Dados pessoais', dono: 'pessoa' },
  nomeMae: { rotulo: 'Nome da mãe', secao: 'Dados pessoais', dono: 'pessoa' },
  nomePai: { rotulo: 'Nome do pai', secao: 'Dados pessoais', dono: 'pessoa' },
  tipoSanguineo: { rotulo: 'Tipo sanguíneo', secao: 'Dados pessoais', dono: 'pessoa' },
  observacoes: { rotulo: 'Observações', secao: 'Dados pessoais', dono: 'pessoa' },
  cep: { rotulo: 'CEP', secao: 'Endereço', dono: 'pessoa' },
  logradouro: { rotulo: 'Logradouro', secao: 'Endereço', dono: 'pessoa' },
  numero: { rotulo: 'Número', secao: 'Endereço', dono: 'pessoa' },
  complemento: { rotulo: 'Complemento', secao: 'Endereço', dono: 'pessoa' },
  bairro: { rotulo: 'Bairro', secao: 'Endereço', dono: 'pessoa' },
  cidade: { rotulo: 'Cidade', secao: 'Endereço', dono: 'pessoa' },
  uf: { rotulo: 'UF', secao: 'Endereço', dono: 'pessoa' },
  empresaId: { rotulo: 'Empresa', secao: 'Contrato', formato: 'empresa', dono: 'contrato' },
  cargo: { rotulo: 'Cargo', secao: 'Contrato', dono: 'pessoa' },
  setor: { rotulo: 'Departamento / setor / posto', secao: 'Contrato', dono: 'pessoa' },
  admissao: { rotulo: 'Admissão', secao: 'Contrato', formato: 'data', dono: 'pessoa' },
  vinculo: { rotulo: 'Vínculo', secao: 'Contrato', formato: 'dominio', dominio: VINCULOS, dono: 'contrato' },
  status: { rotulo: 'Situação', secao: 'Contrato', dono: 'ficha' },
  desligamentoEm: { rotulo: 'Último dia trabalhado', secao: 'Contrato', formato: 'data', dono: 'ficha' },
  contratacaoCancelada: { rotulo: 'Contratação cancelada', secao: 'Contrato', formato: 'simnao', dono: 'servidor' },
  experienciaDias: { rotulo: 'Experiência', secao: 'Contrato', formato: 'dias', dono: 'contrato', digitado: true },
  experienciaProrrogacaoDias: {
    rotulo: 'Prorrogação da experiência',
    secao: 'Contrato',
    formato: 'dias',
    dono: 'contrato',
    digitado: true,
  },
  vigenciasContratuais: {
    rotulo: 'Mudanças datadas do contrato',
    secao: 'Contrato',
    formato: 'lista',
    dono: 'contrato',
  },
  enquadramentoSindical: { rotulo: 'Enquadramento sindical', secao: 'Contrato', formato: 'lista', dono: 'contrato' },
  tipoJornada: { rotulo: 'Jornada', secao: 'Contrato', dono: 'pessoa' },
  horaEntrada: { rotulo: 'Hora de entrada', secao: 'Contrato', dono: 'pessoa' },
  pontoDesde: { rotulo: 'Ponto conta desde', secao: 'Contrato', formato: 'data', dono: 'ficha' },
  feriasEmAbertoDesde: { rotulo: 'Férias em aberto desde', secao: 'Contrato', formato: 'data', dono: 'contrato' },
  diasDeFeriasEmAberto: { rotulo: 'Dias de férias em aberto', secao: 'Contrato', formato: 'dias', dono: 'contrato' },
  usaPontoFacial: { rotulo: 'Usa ponto facial', secao: 'Contrato', formato: 'simnao', dono: 'pessoa' },
  almocoAutomatico: { rotulo: 'Não bate o almoço', secao: 'Contrato', formato: 'simnao', dono: 'pessoa' },
  almocoAutomaticoMin: { rotulo: 'Almoço descontado, em minutos', secao: 'Contrato', dono: 'pessoa' },
  postoId: { rotulo: 'Posto', secao: 'Contrato', formato: 'oculto', dono: 'pessoa' },
  motivoDesligamento: { rotulo: 'Motivo da saída', secao: 'Contrato', formato: 'oculto', dono: 'servidor' },
  rescisaoId: { rotulo: 'Rescisão', secao: 'Contrato', formato: 'oculto', dono: 'servidor' },
  contratosAnteriores: { rotulo: 'Contratos anteriores', secao: 'Contrato', formato: 'lista', dono: 'servidor' },
  antesDaReadmissao: {
    rotulo: 'Antes da readmissão',
    secao: 'Contrato',
    formato: 'oculto',
    pedacosInternos: true,
    dono: 'servidor',
  },
  situacaoAutomatica: { rotulo: 'Situação posta pela rotina', secao: 'Contrato', formato: 'oculto', dono: 'servidor' },
  transferenciaId: { rotulo: 'Transferência', secao: 'Contrato', formato: 'oculto', dono: 'servidor' },
  empresasAnteriores: { rotulo: 'Empresas anteriores', secao: 'Contrato', formato: 'oculto', dono: 'servidor' },
  desligadosNoCancelamento: {
    rotulo: 'Desligados no cancelamento',
    secao: 'Contrato',
    formato: 'oculto',
    dono: 'servidor',
  },
  salarioCentavos: {
    rotulo: 'Salário base',
    secao: 'Pagamento',
    formato: 'dinheiro',
    dono: 'contrato',
    digitado: true,
  },
  adiantamentoQuinzenalPct: {
    rotulo: 'Adiantamento quinzenal',
    secao: 'Pagamento',
    formato: 'pct',
    dono: 'pessoa',
    digitado: true,
  },
  dependentesIrrf: { rotulo: 'Dependentes no imposto de renda', secao: 'Pagamento', dono: 'pessoa', digitado: true },
  pensaoAlimenticiaCentavos: {
    rotulo: 'Pensão alimentícia',
    secao: 'Pagamento',
    formato: 'dinheiro',
    dono: 'pessoa',
    digitado: true,
  },
  insalubridadePct: { rotulo: 'Insalubridade', secao: 'Pagamento', formato: 'pct', dono: 'pessoa' },
  adicionalPericulosidade: {
    rotulo: 'Adicional de periculosidade',
    secao: 'Pagamento',
    formato: 'simnao',
    dono: 'pessoa',
  },
  opcaoAdicional: { rotulo: 'Adicional escolhido', secao: 'Pagamento', formato: 'adicional', dono: 'pessoa' },
  descontosRecorrentes: { rotulo: 'Descontos recorrentes', secao: 'Pagamento', formato: 'lista', dono: 'contrato' },
  banco: { rotulo: 'Banco', secao: 'Dados bancários', dono: 'pessoa' },
  agencia: { rotulo: 'Agência', secao: 'Dados bancários', dono: 'pessoa' },
  conta: { rotulo: 'Conta', secao: 'Dados bancários', dono: 'pessoa' },
  tipoConta: { rotulo: 'Tipo da conta', secao: 'Dados bancários', dono: 'pessoa' },
  cnvNumero: { rotulo: 'Número da CNV', secao: 'Documentos profissionais', dono: 'pessoa' },
  cnvValidade: { rotulo: 'Validade da CNV', secao: 'Documentos profissionais', formato: 'data', dono: 'pessoa' },
  cnvDeclaracaoUrl: {
    rotulo: 'Declaração da Polícia Federal',
    secao: 'Documentos profissionais',
    formato: 'arquivo',
    dono: 'pessoa',
  },
  cnvConferidoEm: { rotulo: 'CNV conferida em', secao: 'Documentos profissionais', formato: 'data', dono: 'pessoa' },
  cnvConferidoPor: { rotulo: 'CNV conferida por', secao: 'Documentos profissionais', dono: 'pessoa' },
  registroDpf: { rotulo: 'Registro na Polícia Federal', secao: 'Documentos profissionais', dono: 'pessoa' },
  asoValidade: { rotulo: 'Validade do ASO', secao: 'Documentos profissionais', formato: 'data', dono: 'pessoa' },
  reciclagemValidade: {
    rotulo: 'Validade da reciclagem',
    secao: 'Documentos profissionais',
    formato: 'data',
    dono: 'pessoa',
  },
  cursoEscoltaValidade: {
    rotulo: 'Validade do curso de escolta',
    secao: 'Documentos profissionais',
    formato: 'data',
    dono: 'pessoa',
  },
  usaVT: { rotulo: 'Recebe vale-transporte', secao: 'Benefícios', formato: 'simnao', dono: 'pessoa' },
  usaVR: { rotulo: 'Recebe vale-refeição', secao: 'Benefícios', formato: 'simnao', dono: 'pessoa' },
  usaVA: { rotulo: 'Recebe vale-alimentação', secao: 'Benefícios', formato: 'simnao', dono: 'pessoa' },
  perfilBeneficioId: { rotulo: 'Perfil de benefícios', secao: 'Benefícios', formato: 'perfil', dono: 'pessoa' },
  perfilBeneficioOrigem: { rotulo: 'Origem do perfil', secao: 'Benefícios', formato: 'oculto', dono: 'pessoa' },
  perfisAnteriores: { rotulo: 'Perfis anteriores', secao: 'Benefícios', formato: 'oculto', dono: 'contrato' },
  beneficioExcecao: { rotulo: 'Exceção do perfil', secao: 'Benefícios', dono: 'pessoa' },
  'beneficioExcecao.vtValorDiaCentavos': {
    rotulo: 'Exceção do perfil · vale-transporte por dia',
    secao: 'Benefícios',
    formato: 'dinheiro',
  },
  'beneficioExcecao.vrValorDiaCentavos': {
    rotulo: 'Exceção do perfil · vale-refeição por dia',
    secao: 'Benefícios',
    formato: 'dinheiro',
  },
  'beneficioExcecao.vaValorCentavos': {
    rotulo: 'Exceção do perfil · vale-alimentação',
    secao: 'Benefícios',
    formato: 'dinheiro',
  },
  'beneficioExcecao.vrCoparticipacaoPct': {
    rotulo: 'Exceção do perfil · coparticipação no vale-refeição',
    secao: 'Benefícios',
    formato: 'pct',
  },
  'beneficioExcecao.vaCoparticipacaoPct': {
    rotulo: 'Exceção do perfil · coparticipação no vale-alimentação',
    secao: 'Benefícios',
    formato: 'pct',
  },
  'beneficioExcecao.por': { rotulo: 'Exceção do perfil, quem mudou', secao: 'Benefícios', formato: 'oculto' },
  'beneficioExcecao.em': { rotulo: 'Exceção do perfil, quando mudou', secao: 'Benefícios', formato: 'oculto' },
  descontoDoDiaDaPessoa: { rotulo: 'Vales nas ausências', secao: 'Benefícios', pedacosInternos: true, dono: 'pessoa' },
  'descontoDoDiaDaPessoa.clausula': { rotulo: 'Vales nas ausências · cláusula', secao: 'Benefícios' },
  outrosBeneficios: { rotulo: 'Outros benefícios', secao: 'Benefícios', formato: 'lista', dono: 'contrato' },
  valeTransporte: { rotulo: 'Vale-transporte', secao: 'Benefícios', pedacosInternos: true, dono: 'pessoa' },
  'valeTransporte.rotaResumo': { rotulo: 'Rota do vale-transporte', secao: 'Benefícios' },
  'valeTransporte.diasMesOverride': { rotulo: 'Dias de vale-transporte no mês', secao: 'Benefícios', formato: 'dias' },
  'valeTransporte.trechos': { rotulo: 'Conduções do vale-transporte', secao: 'Benefícios', formato: 'lista' },
  'valeTransporte.cartoes': { rotulo: 'Cartões de transporte', secao: 'Benefícios', formato: 'lista' },
  'valeTransporte.rotasPorPosto': {
    rotulo: 'Rotas de outros postos',
    secao: 'Benefícios',
    formato: 'lista',
    pedacosInternos: true,
  },
  trabalhoRemoto: { rotulo: 'Trabalho remoto', secao: 'Benefícios', dono: 'pessoa' },
  'trabalhoRemoto.regime': {
    rotulo: 'Trabalho remoto',
    secao: 'Benefícios',
    formato: 'dominio',
    dominio: REGIMES_REMOTOS,
  },
  'trabalhoRemoto.por': { rotulo: 'Trabalho remoto, quem mudou', secao: 'Benefícios', formato: 'oculto' },
  'trabalhoRemoto.em': { rotulo: 'Trabalho remoto, quando mudou', secao: 'Benefícios', formato: 'oculto' },
  filhosSalarioFamilia: {
    rotulo: 'Filhos do salário-família',
    secao: 'Família e garantias',
    formato: 'lista',
    dono: 'pessoa',
  },
  estabilidades: { rotulo: 'Garantias de emprego', secao: 'Família e garantias', formato: 'lista', dono: 'pessoa' },
  esocial: { rotulo: 'eSocial', secao: 'eSocial', dono: 'ficha' },
  'esocial.nmSoc': { rotulo: 'Nome social', secao: 'eSocial', dono: 'pessoa' },
  'esocial.sexo': { rotulo: 'Sexo', secao: 'eSocial', formato: 'dominio', dominio: sexos, dono: 'pessoa' },
  'esocial.racaCor': {
    rotulo: 'Raça ou cor',
    secao: 'eSocial',
    formato: 'dominio',
    dominio: racasCores,
    dono: 'pessoa',
  },
  'esocial.grauInstr': {
    rotulo: 'Escolaridade',
    secao: 'eSocial',
    formato: 'dominio',
    dominio: grausDeInstrucao,
    dono: 'pessoa',
  },
  'esocial.paisNascto': { rotulo: 'País de nascimento', secao: 'eSocial', dono: 'pessoa' },
  'esocial.paisNac': { rotulo: 'País da nacionalidade', secao: 'eSocial', dono: 'pessoa' },
  'esocial.codMunicNascto': { rotulo: 'Município de nascimento', secao: 'eSocial', dono: 'pessoa' },
  'esocial.codMunicEndereco': { rotulo: 'Município do endereço', secao: 'eSocial', dono: 'pessoa' },
  'esocial.deficiencia': { rotulo: 'Deficiência', secao: 'eSocial', formato: 'simnao', dono: 'pessoa' },
  'esocial.deficiencia.observacao': { rotulo: 'Observação da deficiência', secao: 'eSocial' },
  'esocial.dependentes': { rotulo: 'Dependentes', secao: 'eSocial', formato: 'lista', dono: 'pessoa' },
  'esocial.dtOpcFGTS': { rotulo: 'Opção pelo FGTS', secao: 'eSocial', formato: 'data', dono: 'contrato' },
  'esocial.dtBase': { rotulo: 'Mês da data-base', secao: 'eSocial', dono: 'contrato' },
  'esocial.cnpjSindCategProf': { rotulo: 'CNPJ do sindicato', secao: 'eSocial', formato: 'cnpj', dono: 'contrato' },
  'esocial.categoria': {
    rotulo: 'Categoria',
    secao: 'eSocial',
    formato: 'dominio',
    dominio: categoriasDeTrabalhador,
    dono: 'contrato',
  },
  'esocial.clauAssec': { rotulo: 'Cláusula assecuratória', secao: 'eSocial', dono: 'contrato' },
  'esocial.matriculaNoEsocial': { rotulo: 'Matrícula no eSocial', secao: 'eSocial', dono: 'contrato' },
  'esocial.jornada': { rotulo: 'Jornada do contrato', secao: 'eSocial', dono: 'contrato' },
  'esocial.jornada.tpJornada': {
    rotulo: 'Tipo de jornada',
    secao: 'eSocial',
    formato: 'dominio',
    dominio: tiposDeJornada,
  },
  'esocial.jornada.tmpParc': { rotulo: 'Tempo parcial', secao: 'eSocial', formato: 'dominio', dominio: temposParciais },
  'esocial.jornada.horNoturno': { rotulo: 'Horas noturnas', secao: 'eSocial', formato: 'simnao' },
  'esocial.aprendiz': { rotulo: 'Aprendizagem', secao: 'eSocial', dono: 'contrato' },
  'esocial.aprendiz.indAprend': {
    rotulo: 'Contratação do aprendiz',
    secao: 'eSocial',
    formato: 'dominio',
    dominio: contratacoesDeAprendiz,
  },
  'esocial.aprendiz.cnpjEntQual': { rotulo: 'Entidade qualificadora', secao: 'eSocial', formato: 'cnpj' },
  'esocial.aprendiz.nrInsc': { rotulo: 'Quem cumpre a cota', secao: 'eSocial', formato: 'cnpj' },
  'esocial.aprendiz.fimDoContrato': { rotulo: 'Fim da aprendizagem', secao: 'eSocial', formato: 'data' },
  'esocial.transferencia': { rotulo: 'Transferência', secao: 'eSocial', dono: 'contrato' },
  'esocial.transferencia.cnpjAnterior': { rotulo: 'CNPJ da empresa anterior', secao: 'eSocial', formato: 'cnpj' },
  'esocial.transferencia.dtTransf': { rotulo: 'Dia da transferência', secao: 'eSocial', formato: 'data' },
  'esocial.admissaoNoGoverno': { rotulo: 'Admissão no governo', secao: 'eSocial', dono: 'contrato' },
} satisfies Campos

/**
 * The exact row names. They survive because the table is checked with "satisfies" instead of being
 * annotated as Campos, which would widen the keys to include the dotted pattern and lose which
 * rows carry digitado.
 */
type Listado = keyof typeof CAMPOS
/**
 * Maps each row name to itself when its row has digitado: true and to never otherwise, then reads
 * all the results as a union, where never vanishes. So salarioCentavos stays and nome drops out.
 * With the table annotated as Campos, digitado would be optional in each row and the result would
 * be empty.
 */
type ComTexto = { [C in Listado]: (typeof CAMPOS)[C] extends { digitado: true } ? C : never }[Listado]
/**
 * The intersection drops dotted names, leaving keys that can index a Funcionario directly. Marking
 * a new row digitado widens this type by itself, so code that must handle each of these fields can
 * be made to fail until it covers the new one.
 */
export type CampoDigitado = ComTexto & keyof Funcionario

/**
 * The same description once the default has been applied: the format is compulsory, so a reader of
 * the map need not handle its absence.
 */
export interface RotuloDoCampo extends ParteDoCampo {
  formato: FormatoDoCampo
}
/**
 * The owner and digitado stay optional because pieces and whole fields share one map. For
 * 'valeTransporte.trechos' the owner is undefined, which means "look at the parent", not "belongs
 * to nobody".
 */
type CampoListado = RotuloDoCampo & Partial<CampoDaFicha>

/**
 * The default comes before the spread, so a row's own format wins: cpf keeps 'cpf', and nome ends
 * up with 'texto'. Pieces are flat entries under their full dotted name, not nested in the
 * parent's entry. Object.entries and Map both keep the order of the literal, so moving a row in
 * the table changes the order seen by whoever iterates here. An unlisted name, stamps included,
 * gives undefined.
 */
export const CAMPOS_DA_FICHA: ReadonlyMap<string, CampoListado> = new Map(
  Object.entries(CAMPOS).map(([nome, campo]): [string, CampoListado] => [nome, { formato: 'texto', ...campo }]),
)

/**
 * Filters and maps in one pass: flatMap keeps a bare name as one item, and an empty array adds
 * nothing. The result follows the table's order and can include dotted names. It is called while
 * the module loads, so the lists below must stay after both the map and this function.
 */
const camposCom = (serve: (campo: CampoListado) => boolean): string[] =>
  [...CAMPOS_DA_FICHA].flatMap(([nome, campo]) => (serve(campo) ? nome : []))

/**
 * The filter only yields strings, so the cast is a promise that the compiler does not check. It
 * holds while digitado appears on top-level fields alone, as with salarioCentavos or
 * experienciaDias. On a dotted row the name would enter this list but not the type.
 */
export const CAMPOS_DIGITADOS = camposCom(({ digitado }) => !!digitado) as CampoDigitado[]
/**
 * Only rows that state this owner themselves are listed, such as rescisaoId or juntouFichas; a
 * piece without an owner would not be picked up through its parent. The stamps are not here
 * either, since they have no row: code that must leave out both groups needs CARIMBOS_DA_FICHA as
 * well.
 */
export const SO_DO_SERVIDOR = camposCom(({ dono }) => dono === 'servidor')
/** Para onde vai o dinheiro da pessoa. */
export const CONTA_BANCARIA = camposCom(({ secao }) => secao === 'Dados bancários')
/**
 * Runs from cep to uf. The municipality code of the address, 'esocial.codMunicEndereco', is filed
 * under the eSocial section and so is not included; code that replaces a whole address has to deal
 * with it separately.
 */
export const ENDERECO = camposCom(({ secao }) => secao === 'Endereço')
