/*
 * Works out from a stored path whose space a file takes up and which category it counts towards.
 * The table lists the folders of each category, and a map built from it when the module loads
 * turns that around, from folder to category. classificarCaminho splits the path and searches that
 * map from the deepest folder upwards. Paths that fit nowhere get the catch-all category instead
 * of an error, so their space still shows up in the totals of whoever adds them up.
 */
import { ehIdDeAmbiente } from '@/sessao/ajustes'

export interface CategoriaDeArquivos {
  nome: string
  modulo: string
  dica: string
  /** As pastas dela dentro do ambiente; a mais funda decide. */
  pastas: readonly string[]
}

/** Para onde vai o que ainda não tem pasta conhecida. */
export const CATEGORIA_DESCONHECIDA = 'outros'
export const NOME_DA_DESCONHECIDA = 'Outros arquivos'

/** Em que se gasta o espaço, nas palavras de quem paga por ele. */
export const categoriasDeArquivos: Readonly<Record<string, CategoriaDeArquivos>> = {
  pessoas: {
    nome: 'Documentos de pessoas',
    modulo: 'RH',
    dica: 'Documentos da ficha, atestados e declarações. A lei manda guardar muitos deles por anos.',
    pastas: ['funcionarios', 'prestadores', 'funcionarios_documentos', 'ocorrencias', 'atestados', 'pessoal', 'portal'],
  },
  rostos: {
    nome: 'Rostos e fotos do ponto',
    modulo: 'Ponto',
    dica: 'Fotos que conferem quem bateu o ponto.',
    pastas: ['biometria', 'pontos', 'eventos_presencas'],
  },
  identidade: {
    nome: 'Crachás e aparência',
    modulo: 'Administração',
    dica: 'Imagens dos modelos de crachá, do relógio e da marca da empresa.',
    pastas: ['crachas', 'relogio_aparencia', 'marca', 'layouts'],
  },
  financeiro: {
    nome: 'Notas, boletos e comprovantes',
    modulo: 'Financeiro',
    dica: 'Anexos de faturas, compras, despesas e fornecedores.',
    pastas: ['financeiro', 'contabil'],
  },
  extratos: {
    nome: 'Extratos bancários',
    modulo: 'Financeiro',
    dica: 'Os arquivos importados na conciliação.',
    pastas: ['extratos'],
  },
  operacao: {
    nome: 'Fotos da operação',
    modulo: 'Operações',
    dica: 'Rondas, escoltas, visitas, checklists, ordens de serviço e vistorias. Costuma ser o que mais cresce.',
    pastas: [
      'rondas',
      'escoltas',
      'visitas',
      'checklists',
      'checklists_videos',
      'ordens_servico',
      'chamados',
      'auditorias',
      'frota',
      'vistorias',
      'abastecimentos',
    ],
  },
  estoque: {
    nome: 'Almoxarifado e patrimônio',
    modulo: 'Patrimônio',
    dica: 'Fotos de itens e papéis dos bens.',
    pastas: ['almoxarifado', 'patrimonio'],
  },
  eventos: { nome: 'Eventos', modulo: 'Eventos', dica: 'Fotos e papéis dos eventos.', pastas: ['eventos'] },
  comercial: {
    nome: 'Propostas e contratos',
    modulo: 'Comercial',
    dica: 'Apresentações, propostas e contratos com clientes.',
    pastas: ['propostas', 'apresentacoes', 'contratos', 'clientes'],
  },
  relatorios: {
    nome: 'Relatórios enviados por e-mail',
    modulo: 'Administração',
    dica: 'O PDF que seguiu em cada mensagem. Quem recebeu já tem a cópia.',
    pastas: ['relatorios'],
  },
  assinaturas: {
    nome: 'Documentos assinados',
    modulo: 'Administração',
    dica: 'Os originais e as vias assinadas. Apagar uma via tira a prova da assinatura.',
    pastas: ['assinaturas', 'documentos'],
  },
}

/**
 * A folder listed under two categories would silently go to the later one, so each folder belongs
 * in a single list. Keys are compared with joined paths, so an entry may also name a subfolder,
 * such as "a/b", and win over "a".
 */
const categoriaDaPasta = new Map(
  Object.entries(categoriasDeArquivos).flatMap(([id, { pastas }]) => pastas.map(pasta => [pasta, id] as const)),
)

export interface LugarNoEspaco {
  /**
   * Filled in when dono is "cliente"; null for the other two.
   */
  orgId: string | null
  dono: 'plataforma' | 'cliente' | 'desconhecido'
  /**
   * A key of the table above, or one of two values that have no entry there: "plataforma" and the
   * catch-all "outros". Whoever looks up the name has to handle both.
   */
  categoria: string
}

/** De quem é o espaço que o arquivo ocupa, e em que ele foi gasto. */
export function classificarCaminho(caminho: string): LugarNoEspaco {
  // Leading slashes go first; otherwise the first piece would be empty and the root would not be
  // recognised.
  const [raiz, orgId, ...resto] = caminho.replace(/^\/+/, '').split('/')
  if (raiz === 'plataforma') return { orgId: null, dono: 'plataforma', categoria: 'plataforma' }
  // Something must follow the environment's id: "orgs/alfa" alone is treated as unknown, even with
  // a valid id.
  if (raiz !== 'orgs' || !ehIdDeAmbiente(orgId) || !resto.length)
    return { orgId: null, dono: 'desconhecido', categoria: CATEGORIA_DESCONHECIDA }
  // Starts one short of the end so that the file name is not taken for a folder. For
  // "orgs/alfa/financeiro/faturas/f1/a.pdf" it tries "financeiro/faturas/f1", then
  // "financeiro/faturas", then "financeiro", which matches. A file directly under the environment
  // skips the loop.
  for (let n = resto.length - 1; n > 0; n--) {
    const categoria = categoriaDaPasta.get(resto.slice(0, n).join('/'))
    if (categoria) return { orgId, dono: 'cliente', categoria }
  }
  // An unknown folder loses the category but not the owner: the space is still attributed to the
  // client.
  return { orgId, dono: 'cliente', categoria: CATEGORIA_DESCONHECIDA }
}
