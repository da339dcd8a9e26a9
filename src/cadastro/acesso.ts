import type { MudancaDeDocumento, Procura, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegistroExigido, type RegraDeArquivos, type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import { soArquiva } from '@/data/arquivos/soArquiva'
import { hoje } from '@/data/calendario/fuso'
import type { EventoEsocial } from '@/esocial/tipos'
import {
  type Ator,
  acaoDaMudanca,
  atorPode,
  atorPodeAcompanhar,
  atorPodeMudar,
  escondeDoCliente,
  leituraDe,
  temPapel,
} from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { veSalariosDosCargos } from '@/sessao/permissoes/direitos'
import { registroDoArquivo } from '@/sessao/permissoes/registroDoArquivo'
import { CONTA_BANCARIA, SO_DO_SERVIDOR } from './camposDaFicha'
import { veDinheiroDosClientes } from './clientes/direitos'
import { LEITORES_DO_CLIENTE } from './clientes/leitores'
import { SETORES_DO_CLIENTE } from './clientes/setoresDoCliente'
import { contratoCoerente } from './contrato/coerencia'
import { cargosAnteriores } from './contrato/vigenciaContratual'
import { podeMexerNasEmpresas } from './empresas/direitos'
import { LEMBRADOS_DA_EMPRESA } from './empresas/lembrados'
import { voltaADiariaSemContrato } from './ficha/contratacao'
import { CPF_DE_OUTRA_ATIVA, temCpfDeOutraAtiva } from './ficha/cpfDeOutraFicha'
import { ehDeFichaJuntada } from './ficha/fichaJuntada'
import { contarMudancaDaFicha } from './ficha/registroDoHistorico'
import { LEMBRADOS_DA_FICHA, LEMBRADOS_DO_PONTO, vinculoSoMudaAteHoje } from './lembrados'
import { ADMISSAO_ANTES_DA_SAIDA, admissaoDepoisDoAnterior, MATRICULA_QUE_ACABOU, usaMatriculaDe } from './readmissao'
import { estaAtiva } from './situacaoDaPessoa'
import type { Funcionario } from './tipos'

/** Mantém a coleção quem a lê inteira, nas ações que lhe deixam. */
const mantem =
  (colecao: ColecaoConhecida) =>
  (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
    leColecaoInteira(colecao, quem) && atorPodeMudar(quem, mudanca)

const deQuemMantem = (colecao: ColecaoConhecida) => ({ ...leituraDe(colecao), escreve: mantem(colecao) })

/** Apagar uma pessoa apaga os arquivos que os papéis dela citam: o de outra não se põe entre os dela. */
const citaADona = ({ antes, depois }: MudancaDeDocumento): boolean =>
  !!antes || !depois?.caminho || String(depois.caminho).split('/').includes(String(depois.funcionarioId))

const SETORES_DO_DINHEIRO = SETORES_DO_CLIENTE.flatMap(({ id, dinheiro }) =>
  dinheiro ? [`contatosPorSetor.${id}`] : [],
)

/** Quem escala precisa da idade, do exame em dia, da cidade e do telefone; um tablet na portaria, não. */
const SO_PARA_QUEM_ESCALA = ['dataNasc', 'asoValidade', 'cidade', 'tel']
/** O endereço de uma foto abre-se sem conta nenhuma, também depois de o tablet ser desligado. */
const FORA_DO_TABLET = [...SO_PARA_QUEM_ESCALA, 'fotoUrl']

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
  'contratosAnteriores',
  'empresasAnteriores',
  'contratacaoCancelada',
  'pontoDesde',
  'horaEntrada',
  'usaPontoFacial',
  'almocoAutomatico',
  'almocoAutomaticoMin',
  // Quem escala precisa saber se o vigilante pode assumir o posto; o número da carteira fica na ficha.
  'cnvValidade',
  'reciclagemValidade',
  'cursoEscoltaValidade',
  'cnvConferidoEm',
  ...SO_PARA_QUEM_ESCALA,
  'demo',
  'criadoEm',
]

/** O que a conferência da ficha já disse na tela, com a ficha como está agora: outra pessoa pode tê-la mudado. */
function porQueNaoMuda(mudanca: MudancaDeDocumento, procurar?: Procura): string | false {
  const { id, antes, depois } = mudanca
  if (temCpfDeOutraAtiva(mudanca, procurar)) return CPF_DE_OUTRA_ATIVA
  if (!respeitaARescisao(mudanca))
    return 'O desligamento desta pessoa está confirmado: o último dia e a volta ao quadro só mudam por ele.'
  if (!vinculoSoMudaAteHoje(mudanca, hoje())) return 'O vínculo não muda com data que ainda não chegou.'
  if (!voltaADiariaSemContrato(mudanca))
    return 'Quem já trabalhou como empregado só volta à diária depois do desligamento.'
  if (!naoMudou(mudanca, ['admissao']) && !admissaoDepoisDoAnterior(depois ?? {})) return ADMISSAO_ANTES_DA_SAIDA
  const { contratosAnteriores, matricula }: Partial<Funcionario> = depois ?? {}
  if (!naoMudou(mudanca, ['matricula']) && usaMatriculaDe(contratosAnteriores, matricula)) return MATRICULA_QUE_ACABOU
  const eventos = () => procurar?.<EventoEsocial>('esocial_eventos', [['referencia.funcionarioId', '==', id]]) ?? []
  return (
    !!antes &&
    !contratoCoerente(antes, depois!, hoje(), eventos) &&
    'O contrato desta pessoa tem mudanças registradas com que isto não combina: abra a ficha de novo e repita.'
  )
}

/** Com o desligamento confirmado, o último dia e a volta ao quadro só mudam refazendo-o ou desfazendo-o. */
function respeitaARescisao(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  if (!antes?.rescisaoId) return true
  return !!depois && naoMudou(mudanca, ['desligamentoEm']) && (estaAtiva(antes) || !estaAtiva(depois))
}

export const acesso: TabelaDeAcesso<Ator> = {
  funcionarios: {
    ...leituraDe('funcionarios'),
    // A ficha nova pode trazer a conta; trocar a de quem já recebe por ela é outro direito.
    escreve: (quem, mudanca, _, procurar) => {
      const pode =
        mantem('funcionarios')(quem, mudanca) &&
        // Só o servidor sabe se a ficha tem histórico em alguma sala.
        naoApaga(mudanca) &&
        (!mudanca.antes || atorPode(quem, 'fichaBanco') || naoMudou(mudanca, CONTA_BANCARIA)) &&
        !(ehCriacao(mudanca) && ehDeFichaJuntada(mudanca.id, procurar))
      recusarSe(pode && porQueNaoMuda(mudanca, procurar))
      return pode
    },
    soServidor: SO_DO_SERVIDOR,
    lembra: LEMBRADOS_DA_FICHA,
    indices: [['cpf'], ['nome'], ['empresaId'], ['postoId'], ['desligamentoEm'], ['juntouFichas[]']],
  },
  funcionarios_quadro: {
    ...leituraDe('funcionarios_quadro'),
    ocultos: ({ role }) => (role === 'Dispositivo' ? FORA_DO_TABLET : []),
    escreve: () => false,
    copiaDe: { colecao: 'funcionarios', campos: CAMPOS_DO_QUADRO, passado: cargosAnteriores },
    lembra: { porDia: { vinculo: null, cargo: null, ...LEMBRADOS_DO_PONTO } },
  },
  // Lido só pela função que esconde os salários de quem não os pode ver.
  funcionarios_historico: {
    le: () => false,
    escreve: () => false,
    historicoDe: { colecao: 'funcionarios', contar: contarMudancaDaFicha },
    indices: [['fichaId', 'quando'], ['nomeAnterior']],
  },
  funcionarios_documentos: {
    ...leituraDe('funcionarios_documentos'),
    escreve: (quem, mudanca) =>
      soArquiva(mudanca) && citaADona(mudanca) && mantem('funcionarios_documentos')(quem, mudanca),
    assina: assinaOsCampos({ enviadoPor: 'nome' }),
    indices: [['funcionarioId']],
  },
  empresas: {
    ...leituraDe('empresas'),
    escreve: (quem, mudanca) =>
      podeMexerNasEmpresas(quem, acaoDaMudanca(mudanca)) &&
      naoApaga(mudanca) &&
      (temPapel(quem, 'Admin') || naoMudou(mudanca, ['fiscal'])),
    soServidor: ['certificadoFiscal'],
    lembra: LEMBRADOS_DA_EMPRESA,
    indices: [['cnpj']],
  },
  clientes: {
    ...deQuemMantem('clientes'),
    ocultos: escondeDoCliente(LEITORES_DO_CLIENTE),
    escreve: (quem, mudanca) =>
      mantem('clientes')(quem, mudanca) &&
      (!mudanca.depois || veDinheiroDosClientes(quem) || naoMudou(mudanca, ['cobranca'])),
    indices: [['cnpj'], ['nome']],
  },
  contatos_dos_clientes: {
    ...deQuemMantem('contatos_dos_clientes'),
    // Quem exclui um cliente apaga os contatos dele, ainda que não os possa ler.
    escreve: (quem, mudanca) =>
      mudanca.depois
        ? leColecaoInteira('contatos_dos_clientes', quem) &&
          atorPodeAcompanhar(quem, mudanca) &&
          (veDinheiroDosClientes(quem) || naoMudou(mudanca, SETORES_DO_DINHEIRO))
        : mantem('clientes')(quem, mudanca),
  },
  clientes_documentos: {
    ...leituraDe('clientes_documentos'),
    escreve: (quem, mudanca) => soArquiva(mudanca) && mantem('clientes_documentos')(quem, mudanca),
    indices: [['clienteId']],
  },
}

export const config: RegrasDeConfig = {
  // Os cargos são de todos; o que cada um paga, só de quem pode ver salários.
  'dp.cargos.salarioBaseCentavos': { le: veSalariosDosCargos },
  'dp.cargos.anteriores': { le: veSalariosDosCargos },
  'dp.cargosHistorico': { le: veSalariosDosCargos },
  'dp.cargosTirados': { le: veSalariosDosCargos },
  'dp.transferenciaEntreEmpresas': { escreve: quem => temPapel(quem, 'Admin') },
}

const leFichas = (quem: Ator) => leColecaoInteira('funcionarios', quem)
const lePapeisDosClientes = (quem: Ator) => leColecaoInteira('clientes_documentos', quem)

// Os papéis de uma ficha juntada a outra ficam na pasta da que saiu: "pessoal/{assunto}/{pessoa}/…".
const daFicha = registroDoArquivo({ colecao: 'funcionarios', parte: 4, outrosIds: 'juntouFichas' })

/** Também se confere quem só trabalha em eventos, que não é de empresa nenhuma. */
function daFichaOuDoPrestador(quem: Ator, caminho: string): RegistroExigido[] | null {
  const ficha = daFicha(quem, caminho)
  const id = caminho.split('/')[4] ?? ''
  return ficha && [ficha, { colecao: 'prestadores', grupos: [[[CAMPO_ID, '==', id]]] }]
}

const pessoal: RegraDeArquivos<Ator> = {
  le: leFichas,
  escreve: leFichas,
  exige: daFicha,
  especies: ['pdf', 'imagem'],
  maximo: 10 * UM_MEGA,
  protegida: true,
}

export const arquivos: RegrasDeArquivos<Ator> = {
  pessoal,
  'pessoal/declaracoes-pf': { ...pessoal, exige: daFichaOuDoPrestador },
  'pessoal/documentos': { ...pessoal, citadosEm: ['funcionarios_documentos'] },
  clientes: {
    le: lePapeisDosClientes,
    escreve: lePapeisDosClientes,
    exige: registroDoArquivo({ colecao: 'clientes', parte: 3 }),
    citadosEm: ['clientes_documentos'],
    maximo: 10 * UM_MEGA,
    protegida: true,
  },
}
