/*
 * Holds the built-in catalogue of asset types, each with its sector, synonyms and technical
 * fields. Small builders (texto, numero, lista, simOuNao, vence) make the fields, and tipo gathers
 * them into one entry and adds the ficaNoPosto mark by looking the name up in a set. The list is
 * built once, when the module loads, so the builders and the set must already be initialised by
 * then. Fields keep the order in which they are passed.
 */
import type { CampoDoTipo, SetorDoBem, TipoDeBem } from '../tipos'

/**
 * The extras in mais are spread last, so they can add a dica or replace one of the values above.
 */
const texto = (chave: string, rotulo: string, mais: Partial<CampoDoTipo> = {}): CampoDoTipo => ({
  chave,
  rotulo,
  tipo: 'texto',
  ...mais,
})
/**
 * The unit is a required argument and is kept apart from the label, as in "Disco" with "mm".
 */
const numero = (chave: string, rotulo: string, unidade: string): CampoDoTipo => ({
  chave,
  rotulo,
  tipo: 'numero',
  unidade,
})
/**
 * Everything after the second argument becomes an option, in the order given. If the label were
 * forgotten, the first option would silently take its place, since they are all strings.
 */
const lista = (chave: string, rotulo: string, ...opcoes: string[]): CampoDoTipo => ({
  chave,
  rotulo,
  tipo: 'lista',
  opcoes,
})
const simOuNao = (chave: string, rotulo: string): CampoDoTipo => ({ chave, rotulo, tipo: 'booleano' })
/**
 * Takes two labels: rotulo for the field, such as "Recarga até", and venceRotulo for the thing
 * that expires, such as "Recarga do extintor". Through mais, the phone line ties its field to the
 * asset's own fidelidadeAte; alertas.ts skips a type date equal to that one, so it is not
 * announced twice.
 */
const vence = (chave: string, rotulo: string, venceRotulo: string, mais: Partial<CampoDoTipo> = {}): CampoDoTipo => ({
  chave,
  rotulo,
  tipo: 'data',
  vence: true,
  venceRotulo,
  ...mais,
})

/**
 * One object shared by the types that list it, so changing it in place would change them all.
 */
const voltagem = lista('voltagem', 'Voltagem', '110 V', '220 V', 'Bivolt')

/**
 * Reads FICAM_NO_POSTO only when called, which is why the set can be declared further down. For
 * types outside the set the ficaNoPosto key is absent, not false. A type may have no fields at
 * all, as Cadeira does.
 */
const tipo = (setor: SetorDoBem, nome: string, sinonimos: string[], ...campos: CampoDoTipo[]): TipoDeBem => ({
  nome,
  setor,
  sinonimos,
  campos,
  ...(FICAM_NO_POSTO.has(nome) && { ficaNoPosto: true }),
})

/**
 * Matched against the exact nome, accents included, and not against synonyms: renaming a type in
 * the list without renaming it here loses its mark. It must stay above definicoesDosTipos, because
 * calling tipo before this constant is initialised would throw a ReferenceError.
 */
const FICAM_NO_POSTO: ReadonlySet<string> = new Set([
  'Geladeira',
  'Micro-ondas',
  'Bebedouro',
  'Extintor',
  'Câmera',
  'Impressora',
  'Mesa',
  'Cadeira',
  'Ar-condicionado',
])

/** As fichas técnicas que a casa conhece. A empresa acrescenta tipos e campos em `config/patrimonio`. */
export const definicoesDosTipos: readonly TipoDeBem[] = [
  // As escoltas leem estas datas: uma arma ou um colete vencido não sai.
  tipo(
    'seguranca',
    'Arma de fogo',
    ['Arma', 'Revólver', 'Pistola', 'Espingarda'],
    lista('especie', 'Espécie', 'Revólver', 'Pistola', 'Espingarda', 'Carabina'),
    texto('calibre', 'Calibre'),
    texto('numeroCR', 'Registro da arma', { dica: 'O número do certificado de registro.' }),
    vence('validadeCR', 'Validade do registro', 'Registro da arma'),
    vence('validadeGuiaTrafego', 'Validade da guia de tráfego', 'Guia de tráfego'),
  ),
  tipo(
    'seguranca',
    'Colete balístico',
    ['Colete à prova de balas'],
    lista('nivel', 'Nível de proteção', 'II-A', 'II', 'III-A', 'III'),
    texto('tamanho', 'Tamanho'),
    texto('ca', 'CA'),
    vence('validadeCA', 'Validade do CA', 'CA do colete'),
  ),
  tipo(
    'seguranca',
    'Rádio HT',
    ['Rádio comunicador', 'Rádio', 'HT'],
    lista('faixa', 'Faixa', 'VHF', 'UHF', 'Rede celular'),
    texto('canais', 'Canais programados'),
    vence('licencaAte', 'Licença de uso até', 'Licença do rádio'),
  ),
  tipo(
    'seguranca',
    'Câmera',
    ['Câmera de segurança', 'Câmera corporal', 'Câmera IP'],
    texto('resolucao', 'Resolução'),
    texto('enderecoIp', 'Endereço na rede'),
  ),
  tipo(
    'seguranca',
    'Detector de metal',
    ['Detector de metais', 'Raquete detectora'],
    lista('formato', 'Formato', 'Manual', 'Portal'),
    vence('calibracaoAte', 'Calibração até', 'Calibração'),
  ),
  tipo('seguranca', 'Lanterna tática', ['Lanterna'], simOuNao('recarregavel', 'Recarregável')),
  tipo('facilities', 'Enceradeira', [], voltagem, numero('disco', 'Disco', 'mm')),
  tipo(
    'facilities',
    'Lavadora de alta pressão',
    ['Lavajato', 'Lava-jato'],
    voltagem,
    numero('pressao', 'Pressão', 'bar'),
  ),
  tipo('facilities', 'Lavadora de piso', ['Lavadora automática'], voltagem, numero('tanque', 'Tanque', 'L')),
  tipo('facilities', 'Aspirador', ['Aspirador de pó'], voltagem, simOuNao('liquidos', 'Aspira líquidos')),
  tipo('facilities', 'Carrinho MOP', ['Carrinho de limpeza', 'Carro funcional']),
  tipo('facilities', 'Geladeira', ['Refrigerador', 'Frigobar'], voltagem, numero('capacidade', 'Capacidade', 'L')),
  tipo('facilities', 'Micro-ondas', ['Microondas'], voltagem, numero('capacidade', 'Capacidade', 'L')),
  tipo(
    'facilities',
    'Bebedouro',
    ['Purificador de água'],
    voltagem,
    vence('filtroAte', 'Trocar o filtro até', 'Filtro do bebedouro'),
  ),
  tipo(
    'facilities',
    'Extintor',
    ['Extintor de incêndio'],
    lista('carga', 'Carga', 'Água', 'Pó ABC', 'Pó BC', 'CO₂'),
    vence('recargaAte', 'Recarga até', 'Recarga do extintor'),
    vence('testeAte', 'Teste hidrostático até', 'Teste do extintor'),
  ),
  tipo(
    'ti',
    'Celular',
    ['Smartphone', 'Telefone celular'],
    numero('armazenamento', 'Armazenamento', 'GB'),
    texto('conta', 'Conta do aparelho', { dica: 'O e-mail com que ele se desbloqueia. Nunca a senha.' }),
  ),
  tipo(
    'ti',
    'Linha telefônica',
    ['Linha de celular', 'Chip'],
    texto('plano', 'Plano'),
    vence('fidelidadeAte', 'Fidelidade até', 'Fidelidade', { campoNativo: 'fidelidadeAte' }),
  ),
  tipo(
    'ti',
    'Notebook',
    ['Computador', 'Desktop', 'Laptop'],
    texto('processador', 'Processador'),
    numero('memoria', 'Memória', 'GB'),
    numero('armazenamento', 'Armazenamento', 'GB'),
  ),
  tipo('ti', 'Impressora', [], texto('cartucho', 'Cartucho ou toner'), simOuNao('colorida', 'Colorida')),
  tipo('ti', 'Tablet', [], numero('armazenamento', 'Armazenamento', 'GB')),
  tipo('frota', 'Bicicleta', ['Bicicleta elétrica'], simOuNao('eletrica', 'Elétrica'), texto('aro', 'Aro')),
  tipo('escritorio', 'Mesa', ['Mesa de reunião'], texto('medidas', 'Medidas')),
  tipo('escritorio', 'Cadeira', ['Cadeira de escritório']),
  tipo('escritorio', 'Ar-condicionado', ['Ar condicionado'], voltagem, numero('potencia', 'Potência', 'BTU/h')),
]
