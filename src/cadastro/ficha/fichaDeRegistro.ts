/*
 * Puts together the registration sheet a person checks and signs, as a Papel object whose final
 * layout is done elsewhere. fichaDeRegistro receives the record, the assignment and the company
 * data, and joins one HTML string per section into `corpo`. The section builders go through
 * `secao`, which escapes labels and values and prints a dash for what is empty, so a builder
 * passes raw text. Nothing is fetched or stored, and even the issue time comes in as `agora`.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import type { Lotacao } from '@/escalas/tipos'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { Empresa, Funcionario } from '../tipos'

export interface DadosDaFichaDeRegistro {
  ficha: Funcionario
  lotacao: Partial<Lotacao> | undefined
  posto: { nome: string } | undefined
  /** A via do RH; sem o salário é a da operação. */
  comSalario: boolean
  empresa: Pick<Empresa, 'nome' | 'cnpj' | 'endereco'> | undefined
  identidade: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl'>
  emitidaPor: string
  agora: Date
}

/**
 * A valor of undefined, false or an empty string means there is nothing to show; the row still
 * appears, with a dash.
 */
type Campo = readonly [rotulo: string, valor: string | undefined | false]

const DECLARACAO =
  'Declaro que as informações acima conferem com os documentos que apresentei e que comunicarei à empresa qualquer alteração de endereço, telefone ou estado civil.'

/**
 * min-width:0 with overflow-wrap lets a long e-mail break inside its column instead of pushing the
 * grid wider; break-inside keeps a row on one printed page.
 */
const ESTILO = `
.campos{display:grid;grid-template-columns:1fr 1fr;gap:0 8mm;margin:0}
.campos>div{display:flex;gap:3mm;padding:var(--celula) 0;border-bottom:.2mm solid #e2e8f0;break-inside:avoid}
.campos dt{flex:0 0 32mm;color:#64748b}
.campos dd{flex:1;min-width:0;margin:0;overflow-wrap:anywhere}`

/**
 * Only labels and values are escaped here; titulo is handed on as given, and the callers pass
 * fixed text.
 */
const secao = (titulo: string, campos: readonly Campo[]): string => {
  const linhas = campos.map(
    ([rotulo, valor]) => `<div><dt>${escaparHtml(rotulo)}</dt><dd>${escaparHtml(valor || '—')}</dd></div>`,
  )
  return secaoDoPapel(titulo, `<dl class="campos">${linhas.join('')}</dl>`)
}

/**
 * Empty parts are dropped before joining, so a street without a number gives "Rua A" and not "Rua
 * A, ".
 */
const juntar = (separador: string, ...partes: (string | undefined)[]): string => partes.filter(Boolean).join(separador)
const dia = (valor: string | undefined): string | false => !!valor && dataDoPapel(valor)

const identificacao = (f: Funcionario): string =>
  secao('Identificação', [
    ['Nome', f.nome],
    ['Matrícula', f.matricula],
    ['CPF', f.cpf && formatarCpf(f.cpf)],
    ['RG', f.rg],
    ['PIS', f.pis],
    ['Nome da mãe', f.nomeMae],
    ['Nascimento', dia(f.dataNasc)],
    ['Estado civil', f.estadoCivil],
    ['Telefone', f.tel],
    ['E-mail', f.email],
  ])

const endereco = (f: Funcionario): string =>
  secao('Endereço', [
    ['Logradouro', juntar(', ', f.logradouro, f.numero)],
    ['Bairro', f.bairro],
    ['Cidade / UF', juntar(' / ', f.cidade, f.uf)],
    ['CEP', f.cep],
  ])

/**
 * Without comSalario the salary row is left out altogether, label included, whereas a missing or
 * zero salary on the RH copy keeps the row with a dash.
 */
const contrato = ({ ficha: f, posto, comSalario }: DadosDaFichaDeRegistro): string =>
  secao('Contrato de trabalho', [
    ['Cargo', f.cargo],
    ['Departamento', f.setor],
    ['Admissão', dia(f.admissao)],
    ['Vínculo', f.vinculo],
    ['Posto', posto?.nome],
    ...(comSalario
      ? [['Salário base', f.salarioCentavos ? dinheiroDoPapel(f.salarioCentavos) : ''] satisfies Campo]
      : []),
  ])

const documentos = (f: Funcionario): string =>
  secao('Documentos profissionais', [
    ['CNV nº', f.cnvNumero],
    ['CNV válida até', dia(f.cnvValidade)],
    ['ASO válido até', dia(f.asoValidade)],
    ['Reciclagem até', dia(f.reciclagemValidade)],
  ])

/**
 * The exit time shows only when there is an entry time. Lunch times need both the almocoFixo flag
 * and almocoSaida, so times left behind a switched-off flag print as "sem horário fixo", as does
 * an empty assignment.
 */
const escala = ({
  tipoJornada,
  horaEntrada,
  horaSaida,
  diaBase,
  almocoFixo,
  almocoSaida,
  almocoVolta,
}: Partial<Lotacao>): string =>
  secao('Escala e jornada', [
    ['Tipo de jornada', tipoJornada],
    ['Horário', horaEntrada && juntar(' às ', horaEntrada, horaSaida)],
    ['Data-base (12x36)', dia(diaBase)],
    ['Almoço', almocoFixo && almocoSaida ? juntar(' às ', almocoSaida, almocoVolta) : 'sem horário fixo'],
  ])

/**
 * Any one of the four fields brings in the whole section; the others then show a dash. A field
 * added to `documentos` belongs here too.
 */
const temDocumentos = ({ cnvNumero, cnvValidade, asoValidade, reciclagemValidade }: Funcionario): boolean =>
  !!(cnvNumero || cnvValidade || asoValidade || reciclagemValidade)

/** O papel com os dados de registro da pessoa, para ela conferir e assinar. */
export function fichaDeRegistro(dados: DadosDaFichaDeRegistro): Papel {
  const { ficha, lotacao, comSalario, empresa, identidade, emitidaPor, agora } = dados
  const nomeDaEmpresa = empresa?.nome || identidade.nomeExibicao
  const comDocumentos = temDocumentos(ficha)
  const assinaturas = assinaturasDoPapel([
    { nome: nomeDaEmpresa, cargo: 'Pela empresa', rotuloVazio: 'Responsável pelo RH' },
    {
      nome: ficha.nome,
      cargo: 'Colaborador(a)',
      detalhes: [ficha.cpf && `CPF ${formatarCpf(ficha.cpf)}`],
      rotuloVazio: 'Assinatura do(a) colaborador(a)',
    },
  ])
  // comDocumentos decides both the extra section and the density, so the two have to change
  // together.
  return {
    relatorio: 'ficha-registro',
    titulo: 'Ficha de registro',
    tituloJanela: `Ficha de registro — ${ficha.nome}`,
    marca: {
      empresa: nomeDaEmpresa || 'Empresa',
      cor: identidade.corPrimaria,
      logoDataUrl: identidade.logoDataUrl || null,
      sublinha: juntar('\n', empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`, empresa?.endereco) || null,
    },
    identificacao: ficha.matricula ? `Matrícula ${ficha.matricula}` : ficha.nome,
    selo: { texto: comSalario ? 'via do RH' : 'via da operação — sem salário' },
    densidade: densidadePelasLinhas(comDocumentos ? 22 : 18),
    corpo: [
      identificacao(ficha),
      endereco(ficha),
      contrato(dados),
      comDocumentos ? documentos(ficha) : '',
      escala(lotacao ?? {}),
      notaDoPapel(escaparHtml(DECLARACAO)),
      assinaturas,
    ].join(''),
    estiloExtra: ESTILO,
    rodape: escaparHtml(`Emitida em ${dataHoraBr(agora)}${emitidaPor ? ` por ${emitidaPor}` : ''}.`),
    emitidoEm: agora,
  }
}
