import { enderecoEmLinha } from '@/cadastro/empresas/endereco'
import { setoresParaGravar } from '@/cadastro/organizacao/listaDeSetores'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cargo, Cliente, ContatosDoCliente, Empresa, EnderecoEmPartes, Funcionario } from '@/cadastro/tipos'
import type { AcessoDoContador } from '@/contador/tipos'
import type { Sindicato } from '@/convencoes/instrumentos'
import type { Mes } from '@/data/calendario/dias'
import { comoTexto } from '@/data/texto/basico'
import { mascaraDeCep } from '@/data/texto/cep'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import type { LinhaPrevista, Posto } from '@/escalas/tipos'
import type { VersaoDosDias } from '@/folha/parametros/diasDePagamento'
import type { PerguntaDaImplantacao, TipoDeCampo, Valores } from './tipos'
import { semValor } from './valoresDosCampos'

/** Quando um campo do cadastro não é a cópia de um só campo respondido. */
interface Montado {
  de: readonly string[]
  /** Como se chama o que se montou; ausente, como o primeiro dos campos. */
  rotulo?: string
  montar: (valores: Valores, mesAtual: Mes) => unknown
  /** Outros campos do registro que dizem a mesma coisa e mudam junto. */
  comEle?: (valores: Valores) => Record<string, unknown>
}
type Origem = string | Montado

type Dentro<T> = T extends readonly unknown[] ? never : T extends object ? keyof T & string : never
/** Um campo do registro, ou "campo.subcampo". */
type Caminho<R> = { [C in keyof R & string]-?: C | `${C}.${Dentro<NonNullable<R[C]>>}` }[keyof R & string]

export interface DestinoDaPergunta {
  colecao: string
  /**
   * Que registro se preenche: o de cada item da lista, o de cada empresa do grupo, o do item escolhido num campo, o convite
   * mandado ao contador, ou o documento "dp".
   */
  registro: 'doItem' | 'daEmpresa' | 'convite' | 'dp' | { escolhidoEm: string }
  /** A resposta é um elemento desta lista do registro; é o mesmo elemento quando a `chave` é igual. */
  lista?: { campo: string; chave: readonly string[] }
  /** De que campo da pergunta sai cada campo do registro. "{empresa}" é o id da empresa respondida. */
  campos: Readonly<Record<string, Origem>>
}

type Campos<R> = Partial<Record<Caminho<R>, Origem>>

const preenche = <R>(
  colecao: string,
  registro: DestinoDaPergunta['registro'],
  campos: Campos<R>,
): DestinoDaPergunta => ({ colecao, registro, campos: campos as DestinoDaPergunta['campos'] })

const acrescenta = <R>(
  colecao: string,
  registro: DestinoDaPergunta['registro'],
  campo: string,
  chave: readonly (keyof R & string)[],
  campos: Campos<R>,
): DestinoDaPergunta => ({ ...preenche<R>(colecao, registro, campos), lista: { campo, chave } })

const doDp = (campos: Campos<ParametrosDoDp>) => preenche<ParametrosDoDp>('config', 'dp', campos)

const PARTES_DO_ENDERECO = ['cep', 'logradouro', 'numero', 'complemento', 'bairro', 'cidade', 'uf']

const emPartes = (valores: Valores): EnderecoEmPartes => ({
  cep: comoTexto(valores.cep),
  logradouro: comoTexto(valores.logradouro),
  numero: comoTexto(valores.numero),
  complemento: comoTexto(valores.complemento),
  bairro: comoTexto(valores.bairro),
  municipio: comoTexto(valores.cidade),
  uf: comoTexto(valores.uf),
  ibge: '',
})

function enderecoDoCliente(valores: Valores): Cliente['enderecoFiscal'] {
  const { municipio: cidade, ibge: _, cep, ...partes } = emPartes(valores)
  return { ...partes, cidade, cep: mascaraDeCep(cep) }
}

function enderecoDoPosto(valores: Valores): Posto['endereco'] {
  const { ibge: _, cep, ...partes } = emPartes(valores)
  return { ...partes, cep: mascaraDeCep(cep), formatado: '', origem: 'digitado' }
}

const separados = (valor: unknown): string[] =>
  comoTexto(valor)
    .split(/[\n,;]/)
    .flatMap(parte => parte.trim() || [])

function diaDoSalario({ forma, diaUtil, dia }: Valores): VersaoDosDias['salario'] {
  if (forma === 'diaUtil') return { forma, n: Number(diaUtil) }
  if (forma === 'diaFixo') return { forma, dia: Number(dia) }
  return { forma: 'ultimoDiaUtil' }
}

/** Que registro e que campo do ambiente cada pergunta preenche. */
export const destinosDasPerguntas: Readonly<Record<string, DestinoDaPergunta>> = {
  empresas: preenche<Empresa>('empresas', 'doItem', {
    nome: 'nome',
    cnpj: 'cnpj',
    nomeFantasia: 'nomeFantasia',
    telefone: 'telefone',
    emailContato: 'email',
    enderecoPartes: {
      rotulo: 'Endereço',
      de: PARTES_DO_ENDERECO,
      montar: emPartes,
      comEle: valores => ({ endereco: enderecoEmLinha(emPartes(valores)) }),
    },
  }),
  esocial: preenche<Empresa>('empresas', 'daEmpresa', {
    'esocial.dataAbertura': 'abertura',
    'esocial.jaNoGoverno': {
      de: ['jaEnvia', 'desde', 'sistemaAnterior'],
      montar: ({ jaEnvia, desde, sistemaAnterior }) =>
        jaEnvia && desde ? { desde, ...(sistemaAnterior && { sistemaAnterior }) } : undefined,
    },
  }),
  contador: preenche<AcessoDoContador>('contabil_vinculos', 'convite', { nome: 'nome', email: 'email' }),
  tributos: preenche<Empresa>('empresas', 'daEmpresa', {
    regimeTributario: 'regime',
    anexoSimples: 'anexo',
    simplesPct: 'aliquotaDoSimples',
    cnaePreponderante: 'cnae',
    fap: 'fap',
    issPct: 'iss',
    'fiscal.inscricaoMunicipal': 'inscricaoMunicipal',
  }),
  saldo: doDp({
    saldoDeCaixa: {
      de: ['valor', 'dia'],
      montar: ({ valor, dia }) => (valor !== undefined && dia ? { valorCentavos: valor, em: dia } : undefined),
    },
  }),
  pagamentos: doDp({ 'compras.quemLancaNaoAprova': 'outraPessoaAprova' }),
  caixinha: doDp({ 'caixinha.tetoCentavos': 'teto', 'caixinha.limiteAprovacaoCentavos': 'diferenca' }),
  cobranca: preenche<ContatosDoCliente>(
    'contatos_dos_clientes',
    { escolhidoEm: 'cliente' },
    {
      'contatosPorSetor.financeiro.contatos': {
        de: ['emails'],
        montar: ({ emails }) => (Array.isArray(emails) ? emails.map(email => ({ email })) : undefined),
      },
    },
  ),
  praca: doDp({
    localPadrao: {
      rotulo: 'Cidade',
      de: ['uf', 'cidade'],
      montar: ({ uf, cidade }) => (uf && cidade ? { uf, municipio: cidade } : undefined),
    },
  }),
  ponto: doDp({ toleranciaAtrasoMin: 'tolerancia', intervaloPadraoMin: 'intervalo' }),
  // Os dias de um mês que passou não mudam: a versão nova vale do mês em que entra.
  pagamento: acrescenta<VersaoDosDias>('config', 'dp', 'diasDePagamento.{empresa}', ['aPartirDe'], {
    aPartirDe: { de: ['forma'], montar: (_, mesAtual) => mesAtual },
    salario: { de: ['forma', 'diaUtil', 'dia'], montar: diaDoSalario },
    adiantamento: {
      de: ['temAdiantamento', 'diaDoAdiantamento'],
      // Nulo: a empresa disse que não o paga, e a versão anterior não o pode trazer de volta.
      montar: ({ temAdiantamento, diaDoAdiantamento: dia }) =>
        dia ? { dia } : temAdiantamento === false ? null : undefined,
    },
  }),
  alimentacao: doDp({
    'patPorEmpresa.{empresa}': {
      de: ['inscrita'],
      montar: ({ inscrita }) => (inscrita === 'naoSei' ? undefined : inscrita === 'sim'),
    },
  }),
  sindicatos: preenche<Sindicato>('sindicatos', 'doItem', {
    nome: 'nome',
    cnpj: { de: ['cnpj'], montar: ({ cnpj }) => cnpj },
    tipo: 'tipo',
    categoria: 'categoria',
    base: {
      rotulo: 'Base territorial',
      de: ['uf', 'municipios'],
      montar: ({ uf, municipios }) => ({ uf, municipios: separados(municipios) }),
    },
  }),
  setores: doDp({ departamentos: { de: ['nomes'], montar: ({ nomes }) => setoresParaGravar(separados(nomes)) } }),
  cargos: acrescenta<Cargo>('config', 'dp', 'cargos', ['nome'], {
    nome: 'nome',
    cbo: 'cbo',
    salarioBaseCentavos: 'salario',
  }),
  funcionarios: preenche<Funcionario>('funcionarios', 'doItem', {
    nome: 'nome',
    cpf: 'cpf',
    dataNasc: 'nascimento',
    empresaId: 'empresa',
    cargo: 'cargo',
    setor: { de: ['setor'], montar: ({ setor }) => setoresParaGravar([comoTexto(setor)])[0] },
    admissao: 'admissao',
    vinculo: 'vinculo',
    salarioCentavos: 'salario',
    tel: 'telefone',
    email: 'email',
  }),
  clientes: preenche<Cliente>('clientes', 'doItem', {
    nome: 'nome',
    tipoPessoa: 'pessoa',
    cnpj: { de: ['cnpj', 'cpf'], montar: ({ cnpj, cpf }) => (cnpj ? formatarCnpj(cnpj) : formatarCpf(cpf)) },
    contatoNome: 'contato',
    telefone: 'telefone',
    email: 'email',
    enderecoFiscal: { rotulo: 'Endereço', de: PARTES_DO_ENDERECO, montar: enderecoDoCliente },
  }),
  postos: preenche<Posto>('postos', 'doItem', {
    nome: 'nome',
    clienteId: 'cliente',
    fechaNoFeriado: 'fechaNoFeriado',
    endereco: {
      rotulo: 'Endereço',
      de: PARTES_DO_ENDERECO,
      montar: enderecoDoPosto,
      comEle: ({ uf, cidade }) => ({ uf, municipio: cidade }),
    },
  }),
  efetivo: acrescenta<LinhaPrevista>(
    'postos',
    { escolhidoEm: 'posto' },
    'previstos',
    ['funcao', 'escala', 'horaInicio'],
    {
      funcao: 'funcao',
      quantidade: 'quantidade',
      escala: 'escala',
      horaInicio: 'entrada',
      horaFim: 'saida',
      horario: {
        de: ['escala', 'entrada', 'saida'],
        montar: ({ escala, entrada, saida }) => `${escala} · ${entrada} às ${saida}`,
      },
    },
  ),
}

export interface CampoDoCadastro {
  /** O caminho no registro, ou no elemento da lista. */
  campo: string
  rotulo: string
  valor: unknown
  /** O que se grava com ele, sem decisão à parte. */
  comEle?: Record<string, unknown>
}

interface Aplicacao {
  /** O id do registro que um item respondido criou ou achou; nada, enquanto ele não existe. */
  registroDe: (itemId: string) => string | undefined
  mesAtual: Mes
  /** Nas perguntas por empresa, o id do registro dela. */
  empresaId?: string
}

const COMO_NO_CADASTRO: Partial<Record<TipoDeCampo, (valor: unknown) => string>> = {
  cnpj: formatarCnpj,
  cpf: formatarCpf,
  telefone: mascaraDeTelefone,
}

/**
 * O que um conjunto de valores guardados põe no cadastro. Um campo vazio não apaga nada, e o que cita um registro que ainda
 * não existe fica para depois.
 */
export function camposDoCadastro(
  { id, campos }: Pick<PerguntaDaImplantacao, 'id' | 'campos'>,
  valores: Valores,
  { registroDe, mesAtual, empresaId }: Aplicacao,
): CampoDoCadastro[] {
  const copiar = (origem: string): unknown => {
    const tipo = campos.find(campo => campo.id === origem)?.tipo ?? 'texto'
    const valor = valores[origem]
    if (semValor(valor)) return undefined
    if (tipo === 'empresa' || tipo === 'itemDaLista') return registroDe(comoTexto(valor))
    return COMO_NO_CADASTRO[tipo]?.(valor) ?? valor
  }
  const rotuloDe = (origem: string | undefined) => campos.find(campo => campo.id === origem)?.rotulo ?? ''
  return Object.entries(destinosDasPerguntas[id]?.campos ?? {}).flatMap(([caminho, origem]) => {
    const campo = empresaId ? caminho.replace('{empresa}', empresaId) : caminho
    if (typeof origem === 'string') {
      const valor = copiar(origem)
      return valor === undefined ? [] : [{ campo, rotulo: rotuloDe(origem), valor }]
    }
    if (origem.de.every(doCampo => semValor(valores[doCampo]))) return []
    const valor = origem.montar(valores, mesAtual)
    if (valor === undefined) return []
    const rotulo = origem.rotulo ?? rotuloDe(origem.de[0])
    return [{ campo, rotulo, valor, ...(origem.comEle && { comEle: origem.comEle(valores) }) }]
  })
}
