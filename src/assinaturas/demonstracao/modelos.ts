/*
 * Builds the example templates: a contract drawn as a PDF with signature fields placed over it,
 * and copies of a few library terms. All of them share one configuration and one author, and the
 * PDF's record, hash and file come from the same bytes.
 */
import { createHash } from 'node:crypto'
import { type DocumentoDeExemplo, documento } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { configParaEnvio } from '../ajustes/config'
import { BIBLIOTECA } from '../modelos/biblioteca'
import { modeloDaBiblioteca, modeloEmBranco, novoPapelDaEmpresa, papelPadrao } from '../modelos/modelo'
import type { ModeloDeAssinatura } from '../tipos'

const AUTOR = QUEM_ENTRA.rh.nome
const CONFIG = configParaEnvio()
/**
 * Ids looked up in the library. The result follows the library's order, and an id not found there
 * yields no template.
 */
const COPIADOS = ['banco-de-horas', 'entrega-de-uniforme', 'aviso-de-privacidade']

/**
 * The fourteen blank lines push the signature lines down the page, to where the fields are placed.
 * Changing their number means moving the fields too.
 */
const CONTRATO = [
  'CONTRATO DE TRABALHO',
  '',
  'As partes ajustam o contrato nos termos da ficha de registro.',
  ...Array<string>(14).fill(''),
  '______________________          ______________________',
  'Colaborador                     Pela empresa',
]

/**
 * Both fields share height and width; only the horizontal start varies. Starting at 0.1 and 0.55
 * with width 0.32, they cover 0.1 to 0.42 and 0.55 to 0.87, so they don't overlap.
 */
const campo = (papelId: string, x: number): ModeloDeAssinatura['campos'][number] => ({
  id: `c-${papelId}`,
  papelId,
  documentoId: 'modelo',
  pagina: 1,
  tipo: 'assinatura',
  x,
  y: 0.6,
  w: 0.32,
  h: 0.06,
  rotulo: null,
  obrigatorio: true,
})

/**
 * The employee's role is created first because the company's is made from the list of existing
 * roles. Each field points to its role by id, so the fields must be built from these same two
 * objects.
 */
function contratoDeTrabalho(ambiente: string): DocumentoDeExemplo {
  const id = 'modelo-contrato-de-trabalho'
  const caminho = `orgs/${ambiente}/assinaturas/modelos/${id}.pdf`
  const bytes = pdfDeExemplo(CONTRATO)
  const colaborador = papelPadrao(CONFIG)
  const empresa = { ...novoPapelDaEmpresa([colaborador]), setorId: 'diretoria' }
  const modelo: ModeloDeAssinatura = {
    ...modeloEmBranco('pdf', CONFIG, AUTOR),
    id,
    nome: 'Contrato de trabalho',
    descricao: 'O de todos os cargos, com a assinatura da diretoria.',
    tipoDocumento: 'contrato',
    pasta: 'Contratos',
    etiquetas: ['etiqueta-admissao'],
    papeis: [colaborador, empresa],
    pdf: { caminho, paginas: 1, hash: createHash('sha256').update(bytes).digest('hex') },
    campos: [campo(colaborador.id, 0.1), campo(empresa.id, 0.55)],
  }
  return { ...documento('assinaturas_modelos', modelo), arquivo: { caminho, bytes } }
}

export const modelosDeExemplo = (ambiente: string): DocumentoDeExemplo[] => [
  contratoDeTrabalho(ambiente),
  ...BIBLIOTECA.filter(({ id }) => COPIADOS.includes(id)).map(termo =>
    documento('assinaturas_modelos', { id: `modelo-${termo.id}`, ...modeloDaBiblioteca(termo, CONFIG, AUTOR) }),
  ),
]
