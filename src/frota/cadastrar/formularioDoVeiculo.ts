/*
 * Converts a vehicle into the editable form and the form back into the record to save, with the
 * validation and the document summary in between. In the form, numbers are text and each document,
 * service and fuel has an entry, so the screen can index them without checks. The same conversion
 * of the documentation serves the errors, the summary and the record, which keeps the three in
 * agreement. Opening and saving without a change must give back an equal vehicle, so each reading
 * rule here has its counterpart in writing.
 */
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { lerDecimalComCasas } from '@/data/texto/numeros'
import { contratoPeloPosto, vencimentosDoVeiculo } from '../regras/frota'
import { numeroBr, numeroEntre } from '../regras/valores'
import {
  avisosDaDocumentacao,
  documentacaoDoVeiculo,
  KM_MAXIMO,
  lerConsumoPrevisto,
  lerVeiculo,
  normalizarPlaca,
} from '../regras/veiculo'
import {
  type AlocacaoDoVeiculo,
  COMBUSTIVEIS,
  type Combustivel,
  type ConfigDaFrota,
  type PessoaDaFrota,
  SERVICOS_PROGRAMADOS,
  type ServicoProgramado,
  type TipoDeDocumento,
  tiposDeDocumentacaoDoCarro,
  type Veiculo,
} from '../tipos'

/** Enquanto se digitam, os números são texto. */
export interface ServicoNoFormulario {
  cadaKm: string
  cadaMeses: string
  ultimoKm: string
  ultimoEm: string
}

/**
 * For values that may have decimals, written in the Brazilian way so that decimalDigitado can read
 * them back. Null becomes blank, while 0 stays visible.
 */
const escrito = (valor: number | null | undefined): string => (valor == null ? '' : numeroBr(valor))
/**
 * For whole numbers, with no thousands separator: 10000 is written "10000", matching fields that
 * accept only digits and limit how many.
 */
const digitos = (valor: number | null | undefined): string => (valor == null ? '' : `${valor}`)

/**
 * Object.fromEntries loses the key type; the cast holds because each type in the list gets an
 * entry.
 */
const porTipo = <T extends string, V>(tipos: readonly T[], montar: (tipo: T) => V) =>
  Object.fromEntries(tipos.map(tipo => [tipo, montar(tipo)])) as Record<T, V>

export const IDS_DOS_SERVICOS = Object.keys(SERVICOS_PROGRAMADOS) as ServicoProgramado[]
export const IDS_DOS_COMBUSTIVEIS = Object.keys(COMBUSTIVEIS) as Combustivel[]

export function formularioDoVeiculo(veiculo: Veiculo | null) {
  // A new car starts from what lerVeiculo makes of nothing, so the defaults live in one place and
  // are the same as those of a record with missing fields.
  const v = veiculo ?? lerVeiculo(null, '')
  const { documentos, programados } = v.documentacao
  const { porCombustivel } = v.consumoPrevisto
  // Missing documents, services and fuels are filled with blanks here. People are kept only if
  // their uid is also in the matching list of uids, so the form does not bring back, and save
  // again, someone who is in the names but not in the uids.
  return {
    placa: v.placa,
    modelo: v.modelo,
    marca: v.marca,
    cor: v.cor,
    ano: digitos(v.ano),
    tipo: v.tipo,
    combustivel: v.combustivel,
    tanqueLitros: escrito(v.tanqueLitros),
    categoriaCnh: v.categoriaCnh,
    observacoes: v.observacoes,
    empresaId: v.empresaId,
    postoId: v.postoId,
    centroCustoId: v.centroCustoId,
    situacao: v.situacao,
    modeloVistoriaId: v.modeloVistoriaId,
    desenhoId: v.desenhoId,
    renavam: v.documentacao.renavam,
    chassi: v.documentacao.chassi,
    seguradora: v.documentacao.seguradora,
    apolice: v.documentacao.apolice,
    documentos: porTipo<TipoDeDocumento, { vence: string; obs: string }>(
      tiposDeDocumentacaoDoCarro,
      tipo => documentos[tipo] ?? { vence: '', obs: '' },
    ),
    programados: porTipo<ServicoProgramado, ServicoNoFormulario>(IDS_DOS_SERVICOS, tipo => ({
      cadaKm: digitos(programados[tipo]?.cadaKm),
      cadaMeses: digitos(programados[tipo]?.cadaMeses),
      ultimoKm: digitos(programados[tipo]?.ultimoKm),
      ultimoEm: programados[tipo]?.ultimoEm ?? '',
    })),
    consumo: porTipo<Combustivel, { cidade: string; estrada: string }>(IDS_DOS_COMBUSTIVEIS, tipo => ({
      cidade: escrito(porCombustivel[tipo]?.cidade),
      estrada: escrito(porCombustivel[tipo]?.estrada),
    })),
    fonte: v.consumoPrevisto.fonte,
    fonteUrl: v.consumoPrevisto.fonteUrl,
    cidadePct: digitos(v.consumoPrevisto.cidadePct),
    recebedores: v.recebedores.filter(({ uid }) => v.recebedoresUids.includes(uid)),
    responsaveisMensal: v.responsaveisMensal.filter(({ uid }) => v.responsaveisMensalUids.includes(uid)),
    /** Só se pergunta ao cadastrar: depois, o km vem das vistorias. */
    kmInicial: '',
  }
}
export type FormularioDoVeiculo = ReturnType<typeof formularioDoVeiculo>

/**
 * Blank means not informed and gives null, unlike "0", which gives 0. The callers depend on this
 * difference.
 */
const inteiroDigitado = (texto: string): number | null => (texto.trim() ? Number(soDigitos(texto)) : null)

function decimalDigitado(texto: string): number | null {
  // The reader returns an integer count of hundredths, hence the division: "47,5" comes as 4750
  // and leaves as 47.5. Blank or unreadable text gives null.
  const lido = lerDecimalComCasas(texto, 2)
  return texto.trim() && lido.ok ? lido.valor / 100 : null
}

/** A documentação como o cadastro a vai guardar; um serviço sem intervalo não fica. */
const documentacaoDoFormulario = (form: FormularioDoVeiculo) =>
  documentacaoDoVeiculo({
    renavam: form.renavam,
    chassi: form.chassi,
    documentos: porTipo(tiposDeDocumentacaoDoCarro, tipo => {
      const { vence, obs } = form.documentos[tipo]
      return { vence, obs: obs.trim() }
    }),
    seguradora: form.seguradora.trim(),
    apolice: form.apolice.trim(),
    programados: porTipo(IDS_DOS_SERVICOS, tipo => {
      const { cadaKm, cadaMeses, ultimoKm, ultimoEm } = form.programados[tipo]
      return {
        cadaKm: inteiroDigitado(cadaKm),
        cadaMeses: inteiroDigitado(cadaMeses),
        ultimoKm: inteiroDigitado(ultimoKm),
        ultimoEm,
      }
    }),
  })

/**
 * The fifth character may be a letter or a digit, which covers both formats: ABC1234 and ABC1D23.
 * It is applied after normalizarPlaca, so "abc-1d23" passes.
 */
const PLACA = /^[A-Z]{3}\d[A-Z\d]\d{2}$/

/**
 * Each key holds a sentence or a falsy value. A car may have no plate as long as it has a model; a
 * plate that was typed must be complete.
 */
export function errosDoVeiculo(form: FormularioDoVeiculo) {
  const placa = normalizarPlaca(form.placa)
  const km = inteiroDigitado(form.kmInicial)
  // Only the first warning is used, so Renavam, chassis and services show one error between them
  // at a time; the next appears once that one is solved.
  const [aviso] = avisosDaDocumentacao(documentacaoDoFormulario(form))
  // The beginning of the sentence tells which field it belongs to, and whatever matches neither
  // prefix goes to programados. Changing how those sentences begin changes where they appear.
  const doAviso = (comeco: string) => aviso?.startsWith(comeco) && aviso
  // The source address is judged by the same reader that will load it later: if something was
  // typed and it reads back as empty, it would be lost, so it is an error now.
  return {
    placa: placa
      ? !PLACA.test(placa) && 'A placa tem três letras e quatro números, ou o formato novo (ABC1D23).'
      : !form.modelo.trim() && 'Escreva a placa ou, se ele ainda não a tem, o modelo.',
    kmInicial: km !== null && km > KM_MAXIMO && 'Este km não cabe num painel: confira os algarismos.',
    renavam: doAviso('O Renavam'),
    chassi: doAviso('O chassi'),
    programados: aviso && !/^O (Renavam|chassi)/.test(aviso) && aviso,
    fonteUrl:
      form.fonteUrl.trim() !== '' &&
      !lerConsumoPrevisto({ fonteUrl: form.fonteUrl.trim() }).fonteUrl &&
      'O endereço começa com https://',
  }
}

export interface CadastrosDoVeiculo {
  postos: readonly { id: string; nome?: string; clienteId?: string }[]
  clientes: readonly { id: string; nome?: string }[]
  contratos: Parameters<typeof contratoPeloPosto>[1]
}

/**
 * Builds the snapshot of post, client and contract that the car carries. A post not in the list
 * keeps the previous allocation if it is the same post, and gives null otherwise.
 */
function alocar(
  postoId: string,
  antes: AlocacaoDoVeiculo | null,
  { postos, clientes, contratos }: CadastrosDoVeiculo,
  porNome: string,
): AlocacaoDoVeiculo | null {
  const posto = postos.find(({ id }) => id === postoId)
  // Staying at the same post keeps since when and by whom. The client and contract names are
  // refreshed only if both lists have items; with either one empty the old allocation is returned
  // untouched.
  const continua = antes?.postoId === postoId
  // Antes de os cadastros chegarem, o que já se sabia do posto não se refaz com nada.
  if (!posto || (continua && !(clientes.length && contratos.length))) return continua ? antes : null
  const contrato = contratoPeloPosto(posto, contratos)
  // Names missing from the registers become empty text, so a user who cannot read clients still
  // saves the post itself.
  return {
    postoId,
    postoNome: posto.nome ?? '',
    clienteId: posto.clienteId ?? '',
    clienteNome: clientes.find(({ id }) => id === posto.clienteId)?.nome ?? '',
    contratoId: contrato?.id ?? '',
    contratoNumero: contrato?.numero ?? '',
    contratoPor: contrato?.por ?? '',
    desde: continua ? antes.desde : hoje(),
    porNome: continua ? antes.porNome : porNome,
  }
}

const uidsDe = (pessoas: readonly PessoaDaFrota[]): string[] => pessoas.map(({ uid }) => uid)

export interface QuemGravaVeiculo {
  nome: string
  /** Só o Administrador diz quem confirma e quem faz a mensal. */
  escolhePessoas: boolean
}

/** O registro do cadastro; o km só entra nele ao nascer. */
export function veiculoAGravar(
  form: FormularioDoVeiculo,
  alocacao: AlocacaoDoVeiculo | null,
  cadastros: CadastrosDoVeiculo,
  quem: QuemGravaVeiculo,
) {
  const placa = normalizarPlaca(form.placa)
  const modelo = form.modelo.trim()
  // Out-of-range years are stored as null without an error: "1949" is simply not kept.
  const ano = numeroEntre(inteiroDigitado(form.ano), 1950, 2100)
  const tanque = decimalDigitado(form.tanqueLitros)
  // The km is not part of this record; kmDoCadastro supplies it separately. The name joins plate
  // and model, skipping whichever is blank. A tank of 0 or above 2000 litres becomes null. The
  // city share falls back to 70 only when blank or out of range, since ?? lets a typed 0 through.
  // The people keys are spread in only with permission, so for others they do not exist in the
  // result at all.
  return {
    placa,
    nome: [placa, modelo].filter(Boolean).join(' · '),
    modelo,
    marca: form.marca.trim(),
    cor: form.cor.trim(),
    ano,
    tipo: form.tipo,
    combustivel: form.combustivel,
    tanqueLitros: tanque !== null && tanque > 0 && tanque <= 2000 ? tanque : null,
    categoriaCnh: form.categoriaCnh,
    observacoes: form.observacoes.trim(),
    empresaId: form.empresaId,
    postoId: form.postoId,
    alocacao: form.postoId ? alocar(form.postoId, alocacao, cadastros, quem.nome) : null,
    centroCustoId: form.centroCustoId,
    situacao: form.situacao,
    modeloVistoriaId: form.modeloVistoriaId,
    desenhoId: form.desenhoId,
    ...documentacaoDoFormulario(form),
    consumoPrevisto: {
      porCombustivel: Object.fromEntries(
        IDS_DOS_COMBUSTIVEIS.flatMap(tipo => {
          const cidade = decimalDigitado(form.consumo[tipo].cidade)
          const estrada = decimalDigitado(form.consumo[tipo].estrada)
          // A fuel stays if either figure is above zero, with null for a blank one: "10,5" and
          // blank give cidade 10.5 and estrada null. Blank or zero in both drops the fuel.
          return cidade || estrada ? [[tipo, { cidade, estrada }]] : []
        }),
      ),
      fonte: form.fonte.trim(),
      fonteUrl: form.fonteUrl.trim(),
      cidadePct: numeroEntre(inteiroDigitado(form.cidadePct), 0, 100) ?? 70,
    },
    ...(quem.escolhePessoas && {
      recebedoresUids: uidsDe(form.recebedores),
      recebedores: form.recebedores,
      responsaveisMensalUids: uidsDe(form.responsaveisMensal),
      responsaveisMensal: form.responsaveisMensal,
    }),
  }
}

/**
 * Blank and "0" both start the car at zero.
 */
export const kmDoCadastro = ({ kmInicial }: FormularioDoVeiculo): number => inteiroDigitado(kmInicial) ?? 0

export function resumoDosDocumentos(
  form: FormularioDoVeiculo,
  kmAtual: number,
  dia: string,
  aviso: ConfigDaFrota['vencimentos'],
): string {
  const documentacao = documentacaoDoFormulario(form)
  // Items without a date or interval also come back from the calculation, marked "sem-dado"; they
  // must go before counting, or an empty form would appear to have deadlines.
  const prazos = vencimentosDoVeiculo(documentacao, kmAtual, dia, aviso).filter(
    ({ situacao }) => situacao !== 'sem-dado',
  )
  if (!prazos.length)
    return documentacao.renavam || documentacao.chassi
      ? 'Renavam/chassi cadastrados · nenhum vencimento'
      : 'Nenhum vencimento cadastrado'
  const em = (situacao: string) => prazos.filter(prazo => prazo.situacao === situacao).length
  const vencidos = em('vencido')
  const logo = em('vence-logo')
  // The first number is the total and already includes the overdue and the soon-due ones. Counts
  // of zero turn into false and are filtered out, so two deadlines still far away read just "2
  // vencimentos cadastrados".
  return [
    quantidadeComNome(prazos.length, 'vencimento cadastrado', 'vencimentos cadastrados'),
    vencidos > 0 && quantidadeComNome(vencidos, 'vencido', 'vencidos'),
    logo > 0 && quantidadeComNome(logo, 'vence logo', 'vencem logo'),
  ]
    .filter(Boolean)
    .join(' · ')
}
