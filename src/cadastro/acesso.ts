import type { MudancaDeDocumento, TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '../../nuvem/comum/arquivos'
import { compararValores } from '../../nuvem/comum/consulta'
import { type Ator, atorPode, leituraDe } from '../shell/permissoes/ator'
import { type ColecaoConhecida, leColecaoInteira } from '../shell/permissoes/dados'
import { soAsSuasEmpresas, soDasSuasEmpresas } from '../shell/permissoes/limites'
import { podeMexerNasEmpresas } from './empresas/direitos'
import { contarMudancaDaFicha } from './ficha/registroDoHistorico'

const acaoDaMudanca = ({ antes, depois }: MudancaDeDocumento) =>
  antes === null ? 'inserir' : depois === null ? 'excluir' : 'editar'

/** Mantém a coleção quem a lê inteira, nas ações que lhe deixam. */
const mantem =
  (colecao: ColecaoConhecida) =>
  (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
    leColecaoInteira(colecao, quem) && atorPode(quem, acaoDaMudanca(mudanca))

const deQuemMantem = (colecao: ColecaoConhecida) => ({ ...leituraDe(colecao), escreve: mantem(colecao) })

const ficaram = (campos: readonly string[], { antes, depois }: MudancaDeDocumento): boolean =>
  campos.every(campo => compararValores(antes?.[campo], depois?.[campo]) === 0)

const CONTA_BANCARIA = ['banco', 'agencia', 'conta', 'tipoConta']

/** O que se pode saber de um colega sem ler a ficha dele: nada de documentos, pagamento, saúde nem família. */
const CAMPOS_DO_QUADRO = [
  'nome',
  'matricula',
  'fotoUrl',
  'cargo',
  'setor',
  'empresaId',
  'postoId',
  'vinculo',
  'tipoJornada',
  'status',
  'admissao',
  'desligamentoEm',
  'contratacaoCancelada',
  'pontoDesde',
  'usaPontoFacial',
  'demo',
  'criadoEm',
]

export const acesso: TabelaDeAcesso<Ator> = {
  funcionarios: {
    ...leituraDe('funcionarios'),
    linhas: quem => [...leituraDe('funcionarios').linhas(quem), ...soDasSuasEmpresas(quem)],
    // A ficha nova pode trazer a conta; trocar a de quem já recebe por ela é outro direito.
    escreve: (quem, mudanca) =>
      mantem('funcionarios')(quem, mudanca) &&
      (!mudanca.antes || !mudanca.depois || atorPode(quem, 'fichaBanco') || ficaram(CONTA_BANCARIA, mudanca)),
    soServidor: ['rescisaoId', 'transferenciaId', 'juntouFichas'],
    indices: [['cpf'], ['nome'], ['empresaId'], ['postoId']],
  },
  funcionarios_quadro: {
    ...leituraDe('funcionarios_quadro'),
    linhas: soDasSuasEmpresas,
    escreve: () => false,
    copiaDe: { colecao: 'funcionarios', campos: CAMPOS_DO_QUADRO },
  },
  // Lido só pela função que esconde os salários de quem não os pode ver.
  funcionarios_historico: {
    le: () => false,
    escreve: () => false,
    historicoDe: { colecao: 'funcionarios', contar: contarMudancaDaFicha },
    indices: [['fichaId', 'quando']],
  },
  funcionarios_documentos: { ...deQuemMantem('funcionarios_documentos'), indices: [['funcionarioId']] },
  empresas: {
    ...leituraDe('empresas'),
    linhas: soAsSuasEmpresas,
    escreve: (quem, mudanca) => podeMexerNasEmpresas(quem, acaoDaMudanca(mudanca)),
    indices: [['cnpj']],
  },
  clientes: {
    ...deQuemMantem('clientes'),
    escreve: (quem, mudanca) =>
      mantem('clientes')(quem, mudanca) &&
      (!mudanca.depois || leColecaoInteira('faturas', quem) || ficaram(['cobranca'], mudanca)),
    indices: [['cnpj'], ['nome']],
  },
  contatos_dos_clientes: deQuemMantem('contatos_dos_clientes'),
  clientes_documentos: { ...deQuemMantem('clientes_documentos'), indices: [['clienteId']] },
}

const leFichas = (quem: Ator) => leColecaoInteira('funcionarios', quem)

export const arquivos: RegrasDeArquivos<Ator> = {
  pessoal: { le: leFichas, escreve: leFichas, especies: ['pdf', 'imagem'], maximo: 10 * UM_MEGA, protegida: true },
}
