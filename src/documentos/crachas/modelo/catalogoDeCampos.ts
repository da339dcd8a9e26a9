/**
 * Lists the fields a badge can carry, with their labels, help text, way of being drawn and the
 * flags that set defaults and requirements. The keys of the catalogue are the source of the field
 * type, so a new entry widens that type and every list built from it. Text found in stored data is
 * narrowed to a key by the guard, and a key is then turned into its entry, read through the common
 * interface. The order of the entries matters too, since missing fields are reported in that
 * order.
 */
export type DesenhoDoCampo = 'texto' | 'foto' | 'assinatura' | 'logo' | 'qr'

/**
 * The flags are typed as true alone, so an entry either has one or leaves it out; readers turn the
 * absence into false with !!.
 */
export interface CampoDoCatalogo {
  /**
   * The full name, also used in lower case to word a missing-field message when pendenciasDoModelo
   * has no sentence of its own.
   */
  rotulo: string
  /** O rótulo que o campo ganha ao entrar no crachá. */
  rotuloCurto: string
  /** No estúdio, no lugar do valor de quem vai usar o crachá. */
  marcadorCurto?: string
  ajuda: string
  /**
   * Only "texto" fields get their content from valorDoCampo. The photo, logo, signature and QR
   * have no text there and come back empty.
   */
  desenho: DesenhoDoCampo
  /**
   * Comes with DA_PESSOA and ROTULADO; entries that use neither leave it undefined.
   */
  origem?: 'pessoa'
  /** Sem ele, o crachá do vigilante não vale. */
  exigidoIN340?: true
  /** Todo crachá devia trazer. */
  recomendado?: true
  /** Entra com o rótulo antes do valor. */
  comRotulo?: true
  /** A letra diminui até caber na caixa. */
  ajustado?: true
  /** Nos modelos antigos, que não diziam, sai em maiúsculas. */
  emMaiusculas?: true
}

/**
 * Without "as const" the values would widen to string and the entries would no longer satisfy
 * DesenhoDoCampo.
 */
const DA_PESSOA = { desenho: 'texto', origem: 'pessoa' } as const
/**
 * For data that means little without its label, such as a CPF or a date. The issue date sets
 * comRotulo itself, because it doesn't come from the person.
 */
const ROTULADO = { ...DA_PESSOA, comRotulo: true } as const
const DA_EMPRESA = { desenho: 'texto' } as const
const DATA = 'dd/mm/aaaa'

/**
 * "satisfies" checks each entry but keeps the literal keys; an annotation of Record<string,
 * CampoDoCatalogo> would reduce ChaveDoCampo to string. Presets are spread first, so an entry can
 * override them. Keys are written into saved models: after a rename, normalizarElemento would no
 * longer know the old key and would drop those elements.
 */
export const catalogoDeCampos = {
  nome: {
    ...DA_PESSOA,
    rotulo: 'Nome completo',
    rotuloCurto: 'Nome',
    ajuda: 'O nome da ficha.',
    exigidoIN340: true,
    recomendado: true,
    ajustado: true,
    emMaiusculas: true,
  },
  nomeGuerra: {
    ...DA_PESSOA,
    rotulo: 'Nome de guerra',
    rotuloCurto: 'Nome de guerra',
    ajuda: 'O primeiro e o último nome, como a pessoa é chamada no posto.',
    ajustado: true,
    emMaiusculas: true,
  },
  funcao: {
    ...DA_PESSOA,
    rotulo: 'Função',
    rotuloCurto: 'Função',
    ajuda: 'O cargo da ficha.',
    recomendado: true,
    ajustado: true,
    emMaiusculas: true,
  },
  cnv: {
    ...ROTULADO,
    rotulo: 'Número da CNV',
    rotuloCurto: 'CNV',
    marcadorCurto: '00000000',
    ajuda: 'O número da Carteira Nacional de Vigilante.',
    exigidoIN340: true,
  },
  validade: {
    ...ROTULADO,
    rotulo: 'Validade da CNV',
    rotuloCurto: 'Validade',
    marcadorCurto: DATA,
    ajuda: 'Até quando vale a Carteira Nacional de Vigilante.',
    exigidoIN340: true,
  },
  emissao: {
    ...DA_EMPRESA,
    rotulo: 'Data de emissão',
    rotuloCurto: 'Emissão',
    marcadorCurto: DATA,
    ajuda: 'O dia em que o crachá é impresso.',
    comRotulo: true,
  },
  cpf: { ...ROTULADO, rotulo: 'CPF', rotuloCurto: 'CPF', marcadorCurto: '000.000.000-00', ajuda: 'O CPF da ficha.' },
  rg: { ...ROTULADO, rotulo: 'RG', rotuloCurto: 'RG', marcadorCurto: '00.000.000-0', ajuda: 'A identidade da ficha.' },
  admissao: {
    ...ROTULADO,
    rotulo: 'Data de admissão',
    rotuloCurto: 'Admissão',
    marcadorCurto: DATA,
    ajuda: 'O dia em que a pessoa entrou na empresa.',
  },
  matricula: {
    ...ROTULADO,
    rotulo: 'Matrícula',
    rotuloCurto: 'Matrícula',
    marcadorCurto: '0000',
    ajuda: 'A matrícula da ficha.',
  },
  tipoSanguineo: {
    ...ROTULADO,
    rotulo: 'Tipo sanguíneo',
    rotuloCurto: 'Tipo sanguíneo',
    marcadorCurto: 'O+',
    ajuda: 'O tipo sanguíneo da ficha.',
  },
  filiacao: {
    ...ROTULADO,
    rotulo: 'Filiação',
    rotuloCurto: 'Filiação',
    marcadorCurto: 'Pai e mãe',
    ajuda: 'O nome do pai e o da mãe, um em cada linha.',
  },
  nomePai: {
    ...ROTULADO,
    rotulo: 'Nome do pai',
    rotuloCurto: 'Pai',
    marcadorCurto: 'Nome do pai',
    ajuda: 'O nome do pai, da ficha.',
    ajustado: true,
  },
  nomeMae: {
    ...ROTULADO,
    rotulo: 'Nome da mãe',
    rotuloCurto: 'Mãe',
    marcadorCurto: 'Nome da mãe',
    ajuda: 'O nome da mãe, da ficha.',
    ajustado: true,
  },
  registroDpf: {
    ...ROTULADO,
    rotulo: 'Registro na Polícia Federal',
    rotuloCurto: 'Registro PF',
    marcadorCurto: '0000000',
    ajuda: 'O registro do vigilante no departamento da Polícia Federal.',
  },
  empresaNome: {
    ...DA_EMPRESA,
    rotulo: 'Nome da empresa',
    rotuloCurto: 'Empresa',
    ajuda: 'A razão social da empresa empregadora.',
    exigidoIN340: true,
    recomendado: true,
    ajustado: true,
    emMaiusculas: true,
  },
  empresaCnpj: {
    ...DA_EMPRESA,
    rotulo: 'CNPJ da empresa',
    rotuloCurto: 'CNPJ',
    ajuda: 'O CNPJ da empresa empregadora.',
    comRotulo: true,
  },
  empresaEndereco: {
    ...DA_EMPRESA,
    rotulo: 'Endereço da empresa',
    rotuloCurto: 'Endereço',
    ajuda: 'O endereço da empresa empregadora.',
    ajustado: true,
  },
  empresaTelefone: {
    ...DA_EMPRESA,
    rotulo: 'Telefone da empresa',
    rotuloCurto: 'Telefone',
    ajuda: 'O telefone da empresa empregadora.',
    comRotulo: true,
  },
  texto: {
    ...DA_EMPRESA,
    rotulo: 'Texto livre',
    rotuloCurto: '',
    ajuda: 'Palavras suas, iguais em todos os crachás deste modelo.',
  },
  foto: {
    rotulo: 'Foto 3x4',
    rotuloCurto: '',
    ajuda: 'A foto da ficha.',
    desenho: 'foto',
    exigidoIN340: true,
    recomendado: true,
  },
  empresaLogo: { rotulo: 'Logo da empresa', rotuloCurto: '', ajuda: 'O logo do cadastro da empresa.', desenho: 'logo' },
  assinatura: {
    rotulo: 'Assinatura da empresa',
    rotuloCurto: '',
    ajuda: 'A assinatura de quem autentica os crachás da empresa.',
    desenho: 'assinatura',
    exigidoIN340: true,
  },
  qrVerificacao: {
    rotulo: 'QR de verificação',
    rotuloCurto: '',
    ajuda: 'Quem aponta o celular vê se o crachá ainda vale.',
    desenho: 'qr',
  },
} satisfies Record<string, CampoDoCatalogo>

export type ChaveDoCampo = keyof typeof catalogoDeCampos

/**
 * Object.keys is typed as string[], hence the cast. It follows the order written above, so a
 * missing name is reported before a missing CNV.
 */
export const CHAVES_DOS_CAMPOS = Object.keys(catalogoDeCampos) as ChaveDoCampo[]

/**
 * Object.hasOwn ignores inherited names, so a stored "toString" or "constructor" isn't taken for a
 * field.
 */
export const ehChaveDeCampo = (valor: unknown): valor is ChaveDoCampo =>
  typeof valor === 'string' && Object.hasOwn(catalogoDeCampos, valor)

/**
 * The wider return type lets a caller read any optional flag on any key: exigidoIN340 of "cpf" is
 * simply undefined.
 */
export const campoDoCatalogo = (chave: ChaveDoCampo): CampoDoCatalogo => catalogoDeCampos[chave]
