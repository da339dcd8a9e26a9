import {
  categoriasDeTrabalhador,
  contratacoesDeAprendiz,
  grausDeInstrucao,
  type ItemDoDominio,
  racasCores,
  sexos,
  temposParciais,
  tiposDeJornada,
} from '../dominios'
import { vinculosDoCadastro } from '../vinculo'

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

export interface RotuloDoCampo {
  rotulo: string
  secao: string
  formato: FormatoDoCampo
  dominio?: readonly ItemDoDominio[]
  /** O que há dentro deste campo é técnico. */
  pedacosInternos?: true
}

type Extra = Pick<RotuloDoCampo, 'dominio' | 'pedacosInternos'>
type Campo = readonly [campo: string, rotulo: string, formato?: FormatoDoCampo, extra?: Extra]

const vinculos = vinculosDoCadastro.map(({ valor, rotulo }) => ({ codigo: valor, texto: rotulo }))
const de = (dominio: readonly ItemDoDominio[]): Extra => ({ dominio })

const REGIMES_REMOTOS: readonly ItemDoDominio[] = [
  { codigo: 'hibrido', texto: 'Híbrido' },
  { codigo: 'integral', texto: 'Integral' },
]

/** Na ordem em que o histórico as mostra. */
const SECOES: readonly (readonly [secao: string, campos: readonly Campo[]])[] = [
  [
    'Identificação',
    [
      ['nome', 'Nome'],
      ['matricula', 'Matrícula'],
      ['cpf', 'CPF', 'cpf'],
      ['rg', 'RG'],
      ['rgOrgao', 'Órgão emissor do RG'],
      ['pis', 'PIS / NIS'],
      ['fotoUrl', 'Foto', 'foto'],
      ['tel', 'Telefone'],
      ['celular', 'Celular'],
      ['email', 'E-mail'],
      ['juntouFichas', 'Fichas juntadas a esta', 'lista'],
    ],
  ],
  [
    'Dados pessoais',
    [
      ['dataNasc', 'Nascimento', 'data'],
      ['estadoCivil', 'Estado civil'],
      ['nomeMae', 'Nome da mãe'],
      ['nomePai', 'Nome do pai'],
      ['tipoSanguineo', 'Tipo sanguíneo'],
      ['observacoes', 'Observações'],
    ],
  ],
  [
    'Endereço',
    [
      ['cep', 'CEP'],
      ['logradouro', 'Logradouro'],
      ['numero', 'Número'],
      ['complemento', 'Complemento'],
      ['bairro', 'Bairro'],
      ['cidade', 'Cidade'],
      ['uf', 'UF'],
    ],
  ],
  [
    'Contrato',
    [
      ['empresaId', 'Empresa', 'empresa'],
      ['cargo', 'Cargo'],
      ['setor', 'Departamento / setor / posto'],
      ['admissao', 'Admissão', 'data'],
      ['vinculo', 'Vínculo', 'dominio', de(vinculos)],
      ['status', 'Situação'],
      ['desligamentoEm', 'Último dia trabalhado', 'data'],
      ['contratacaoCancelada', 'Contratação cancelada', 'simnao'],
      ['experienciaDias', 'Experiência', 'dias'],
      ['experienciaProrrogacaoDias', 'Prorrogação da experiência', 'dias'],
      ['vigenciasContratuais', 'Mudanças datadas do contrato', 'lista'],
      ['enquadramentoSindical', 'Enquadramento sindical', 'lista'],
      ['tipoJornada', 'Jornada'],
      ['horaEntrada', 'Hora de entrada'],
      ['pontoDesde', 'Ponto conta desde', 'data'],
      ['usaPontoFacial', 'Usa ponto facial', 'simnao'],
      ['almocoAutomatico', 'Não bate o almoço', 'simnao'],
      ['almocoAutomaticoMin', 'Almoço descontado, em minutos'],
      ['postoId', 'Posto', 'oculto'],
      ['motivoDesligamento', 'Motivo da saída', 'oculto'],
      ['rescisaoId', 'Rescisão', 'oculto'],
      ['contratosAnteriores', 'Contratos anteriores', 'lista'],
      ['antesDaReadmissao', 'Antes da readmissão', 'oculto', { pedacosInternos: true }],
      ['situacaoAutomatica', 'Situação posta pela rotina', 'oculto'],
      ['transferenciaId', 'Transferência', 'oculto'],
      ['empresasAnteriores', 'Empresas anteriores', 'oculto'],
      ['desligadosNoCancelamento', 'Desligados no cancelamento', 'oculto'],
    ],
  ],
  [
    'Pagamento',
    [
      ['salarioCentavos', 'Salário base', 'dinheiro'],
      ['adiantamentoQuinzenalPct', 'Adiantamento quinzenal', 'pct'],
      ['dependentesIrrf', 'Dependentes no imposto de renda'],
      ['pensaoAlimenticiaCentavos', 'Pensão alimentícia', 'dinheiro'],
      ['insalubridadePct', 'Insalubridade', 'pct'],
      ['adicionalPericulosidade', 'Adicional de periculosidade', 'simnao'],
      ['opcaoAdicional', 'Adicional escolhido', 'adicional'],
      ['descontosRecorrentes', 'Descontos recorrentes', 'lista'],
    ],
  ],
  [
    'Dados bancários',
    [
      ['banco', 'Banco'],
      ['agencia', 'Agência'],
      ['conta', 'Conta'],
      ['tipoConta', 'Tipo da conta'],
    ],
  ],
  [
    'Documentos profissionais',
    [
      ['cnvNumero', 'Número da CNV'],
      ['cnvValidade', 'Validade da CNV', 'data'],
      ['cnvDeclaracaoUrl', 'Declaração da Polícia Federal', 'arquivo'],
      ['cnvConferidoEm', 'CNV conferida em', 'data'],
      ['cnvConferidoPor', 'CNV conferida por'],
      ['registroDpf', 'Registro na Polícia Federal'],
      ['asoValidade', 'Validade do ASO', 'data'],
      ['reciclagemValidade', 'Validade da reciclagem', 'data'],
      ['cursoEscoltaValidade', 'Validade do curso de escolta', 'data'],
    ],
  ],
  [
    'Benefícios',
    [
      ['usaVT', 'Recebe vale-transporte', 'simnao'],
      ['usaVR', 'Recebe vale-refeição', 'simnao'],
      ['usaVA', 'Recebe vale-alimentação', 'simnao'],
      ['perfilBeneficioId', 'Perfil de benefícios', 'perfil'],
      ['perfilBeneficioOrigem', 'Origem do perfil', 'oculto'],
      ['perfisAnteriores', 'Perfis anteriores', 'oculto'],
      ['beneficioExcecao', 'Exceção do perfil'],
      ['beneficioExcecao.vtValorDiaCentavos', 'Exceção do perfil · vale-transporte por dia', 'dinheiro'],
      ['beneficioExcecao.vrValorDiaCentavos', 'Exceção do perfil · vale-refeição por dia', 'dinheiro'],
      ['beneficioExcecao.vaValorCentavos', 'Exceção do perfil · vale-alimentação', 'dinheiro'],
      ['beneficioExcecao.vrCoparticipacaoPct', 'Exceção do perfil · coparticipação no vale-refeição', 'pct'],
      ['beneficioExcecao.vaCoparticipacaoPct', 'Exceção do perfil · coparticipação no vale-alimentação', 'pct'],
      ['beneficioExcecao.por', 'Exceção do perfil, quem mudou', 'oculto'],
      ['beneficioExcecao.em', 'Exceção do perfil, quando mudou', 'oculto'],
      ['descontoDoDiaDaPessoa', 'Vales nas ausências', 'texto', { pedacosInternos: true }],
      ['descontoDoDiaDaPessoa.clausula', 'Vales nas ausências · cláusula'],
      ['outrosBeneficios', 'Outros benefícios', 'lista'],
      ['valeTransporte', 'Vale-transporte', 'texto', { pedacosInternos: true }],
      ['valeTransporte.rotaResumo', 'Rota do vale-transporte'],
      ['valeTransporte.diasMesOverride', 'Dias de vale-transporte no mês', 'dias'],
      ['valeTransporte.trechos', 'Conduções do vale-transporte', 'lista'],
      ['valeTransporte.cartoes', 'Cartões de transporte', 'lista'],
      ['valeTransporte.rotasPorPosto', 'Rotas de outros postos', 'lista', { pedacosInternos: true }],
      ['trabalhoRemoto', 'Trabalho remoto'],
      ['trabalhoRemoto.regime', 'Trabalho remoto', 'dominio', de(REGIMES_REMOTOS)],
      ['trabalhoRemoto.por', 'Trabalho remoto, quem mudou', 'oculto'],
      ['trabalhoRemoto.em', 'Trabalho remoto, quando mudou', 'oculto'],
    ],
  ],
  [
    'Família e garantias',
    [
      ['filhosSalarioFamilia', 'Filhos do salário-família', 'lista'],
      ['estabilidades', 'Garantias de emprego', 'lista'],
    ],
  ],
  [
    'eSocial',
    [
      ['esocial', 'eSocial'],
      ['esocial.nmSoc', 'Nome social'],
      ['esocial.sexo', 'Sexo', 'dominio', de(sexos)],
      ['esocial.racaCor', 'Raça ou cor', 'dominio', de(racasCores)],
      ['esocial.grauInstr', 'Escolaridade', 'dominio', de(grausDeInstrucao)],
      ['esocial.paisNascto', 'País de nascimento'],
      ['esocial.paisNac', 'País da nacionalidade'],
      ['esocial.codMunicNascto', 'Município de nascimento'],
      ['esocial.codMunicEndereco', 'Município do endereço'],
      ['esocial.deficiencia', 'Deficiência', 'simnao'],
      ['esocial.deficiencia.observacao', 'Observação da deficiência'],
      ['esocial.dependentes', 'Dependentes', 'lista'],
      ['esocial.dtOpcFGTS', 'Opção pelo FGTS', 'data'],
      ['esocial.dtBase', 'Mês da data-base'],
      ['esocial.cnpjSindCategProf', 'CNPJ do sindicato', 'cnpj'],
      ['esocial.categoria', 'Categoria', 'dominio', de(categoriasDeTrabalhador)],
      ['esocial.clauAssec', 'Cláusula assecuratória'],
      ['esocial.matriculaNoEsocial', 'Matrícula no eSocial'],
      ['esocial.jornada', 'Jornada do contrato'],
      ['esocial.jornada.tpJornada', 'Tipo de jornada', 'dominio', de(tiposDeJornada)],
      ['esocial.jornada.tmpParc', 'Tempo parcial', 'dominio', de(temposParciais)],
      ['esocial.jornada.horNoturno', 'Horas noturnas', 'simnao'],
      ['esocial.aprendiz', 'Aprendizagem'],
      ['esocial.aprendiz.indAprend', 'Contratação do aprendiz', 'dominio', de(contratacoesDeAprendiz)],
      ['esocial.aprendiz.cnpjEntQual', 'Entidade qualificadora', 'cnpj'],
      ['esocial.aprendiz.nrInsc', 'Quem cumpre a cota', 'cnpj'],
      ['esocial.aprendiz.fimDoContrato', 'Fim da aprendizagem', 'data'],
      ['esocial.transferencia', 'Transferência'],
      ['esocial.transferencia.cnpjAnterior', 'CNPJ da empresa anterior', 'cnpj'],
      ['esocial.transferencia.dtTransf', 'Dia da transferência', 'data'],
      ['esocial.admissaoNoGoverno', 'Admissão no governo'],
    ],
  ],
]

const ROTULOS: ReadonlyMap<string, RotuloDoCampo> = new Map(
  SECOES.flatMap(([secao, campos]) =>
    campos.map(([campo, rotulo, formato = 'texto', extra]): [string, RotuloDoCampo] => [
      campo,
      { rotulo, secao, formato, ...extra },
    ]),
  ),
)

const LUGARES: ReadonlyMap<string, number> = new Map([...ROTULOS.keys()].map((campo, i) => [campo, i]))

const NOMES_DOS_PEDACOS: Readonly<Record<string, string>> = {
  qtdHrsSem: 'horas por semana',
  dscJorn: 'descrição',
  fisica: 'física',
  reabilitado: 'reabilitado pelo INSS',
  cnpjAnterior: 'CNPJ anterior',
  matriculaAnterior: 'matrícula anterior',
  observacao: 'observação',
  diasDaSemana: 'dias da semana',
  presencialEm: 'dias presenciais',
  referencia: 'referência',
  informadoEm: 'informado em',
  informadoPor: 'informado por',
  diasMes: 'dias no mês',
  ate: 'até',
}

const porExtenso = (pedaco: string): string =>
  (Object.hasOwn(NOMES_DOS_PEDACOS, pedaco) && NOMES_DOS_PEDACOS[pedaco]) ||
  pedaco.replace(/([a-z0-9])([A-Z])/g, '$1 $2').toLowerCase()

/** O campo listado mais comprido de que este faz parte. */
function prefixoListado(campo: string): string | undefined {
  const pedacos = campo.split('.')
  for (let n = pedacos.length - 1; n > 0; n--) {
    const prefixo = pedacos.slice(0, n).join('.')
    if (ROTULOS.has(prefixo)) return prefixo
  }
}

export function rotuloDoCampoDaFicha(campo: string): RotuloDoCampo {
  const listado = ROTULOS.get(campo)
  if (listado) return listado
  const prefixo = prefixoListado(campo)
  if (prefixo === undefined)
    return { rotulo: porExtenso(campo.split('.').at(-1) ?? campo), secao: 'Outros', formato: 'texto' }
  const { rotulo, secao, formato, pedacosInternos, dominio } = ROTULOS.get(prefixo)!
  const resto = campo.slice(prefixo.length + 1).split('.')
  return {
    rotulo: [rotulo, resto.map(porExtenso).join(' · ')].join(' · '),
    secao,
    formato: pedacosInternos ? 'oculto' : formato === 'oculto' ? 'texto' : formato,
    ...(dominio && { dominio }),
  }
}

/** Onde o campo entra na lista: pela seção, e nela pela ordem da ficha. */
export const lugarDoCampo = (campo: string): number =>
  LUGARES.get(campo) ?? LUGARES.get(prefixoListado(campo) ?? '') ?? LUGARES.size
