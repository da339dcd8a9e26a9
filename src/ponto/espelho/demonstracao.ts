/*
 * Builds the sample data for last month's timesheets: some go to the portal, the others to
 * electronic signature. Eligible people are picked from the sample records that other parts have
 * already generated, and their position in the list decides which case each one plays. The first
 * group becomes published documents, one of them with an earlier answer; the second becomes
 * envelopes with their signers' replies. Times are derived from the given day rather than the
 * clock. Once the month has been paid, unanswered cases are turned into agreed ones.
 */
import { createHash } from 'node:crypto'
import { SETORES_DE_EXEMPLO } from '@/assinaturas/demonstracao'
import { type CasoDeExemplo, documentosDoCaso } from '@/assinaturas/demonstracao/documento'
import type { AssinanteDaEmpresa } from '@/assinaturas/envelope/pedido'
import type { ResponsavelDoSetor, RespostaDoSignatario, SetorDeAssinatura } from '@/assinaturas/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import {
  type CienciaDoDocumento,
  COLECAO_DOCUMENTOS_PUBLICADOS,
  COLECAO_RESPOSTAS_ANTERIORES,
  idDoDocumentoPublicado,
} from '@/comunicacao/publicados/publicado'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { diaDePagamentoDoSalario } from '@/folha/parametros/diasDePagamento'
import { rascunhoDoEspelho } from './envio/rascunhoDoEspelho'
import { montadorDoEspelho, type PessoaDoEspelho, temEspelhoNoMes } from './linhasDoEspelho'
import { montarEspelho } from './papel/espelho'

const QUEM_ENVIA = 'Departamento Pessoal'
const RESSALVA = 'Fiquei até mais tarde num dia e a saída ficou com o horário da escala.'
const DISCORDANCIA = 'Entreguei atestado ao supervisor e o dia aparece como falta.'

/** Pago o mês, já não se pede a ninguém que confira o ponto dele. */
export function mesJaPago(acervo: Acervo, empresaId: string | undefined, mes: Mes, hoje: Dia): boolean {
  const dp = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')
  // Without a 'dp' record, or without a payment day, pagoEm is falsy and the month counts as not
  // paid.
  const pagoEm = dp && diaDePagamentoDoSalario(dp, empresaId, mes)
  // Days are compared as text, which works because year, month and day come in that order. The
  // payment day itself already counts as paid.
  return !!pagoEm && pagoEm <= hoje
}

/**
 * Position matters: person i takes case i. The length also sets where the portal group ends and
 * the signature group starts, so adding a case here shifts who falls into the second group.
 */
const NO_PORTAL: readonly (Omit<CienciaDoDocumento, 'em'> | 'só abriu' | 'nem abriu')[] = [
  { resposta: 'concordo' },
  { resposta: 'concordo' },
  { resposta: 'concordo' },
  { resposta: 'ressalva', ressalva: RESSALVA },
  { resposta: 'discordo', ressalva: DISCORDANCIA },
  'só abriu',
  'nem abriu',
]

/**
 * An absent field carries meaning: no resposta means the employee has not answered, and no empresa
 * means the envelope has no company signer at all, unlike 'pendente', where there is one who has
 * yet to sign.
 */
interface CasoDoEnvelope {
  resposta?: RespostaDoSignatario
  motivo?: string
  empresa?: 'assinou' | 'pendente'
  vencido?: true
}

const CONCORDOU = { resposta: 'concordo' } as const

const NA_ASSINATURA: readonly CasoDoEnvelope[] = [
  { resposta: 'concordo' },
  { resposta: 'concordo', empresa: 'assinou' },
  { resposta: 'concordo-com-ressalvas', motivo: RESSALVA },
  { resposta: 'nao-concordo', motivo: DISCORDANCIA },
  { resposta: 'recusou', motivo: 'Prefiro assinar no papel.' },
  { empresa: 'pendente' },
  { empresa: 'assinou' },
  {},
  { vencido: true },
]

/**
 * The casts tell the compiler that a first sector and a first person in charge exist. If the
 * sample sectors were empty, the next line would throw as soon as this module loads.
 */
const [DIRETORIA] = SETORES_DE_EXEMPLO as [SetorDeAssinatura]
const [DIRETORA] = DIRETORIA.responsaveis as [ResponsavelDoSetor]

const PELA_EMPRESA: AssinanteDaEmpresa = {
  nome: DIRETORA.nome,
  email: DIRETORA.email,
  cargo: 'Diretora',
  setorId: DIRETORIA.id,
  setorNome: DIRETORIA.nome,
  usuarioId: DIRETORA.uid,
  ordem: 'empresa-primeiro',
}

/**
 * The minute must be a single digit, since the zero before it is fixed: 3 gives 00:03 at UTC-3,
 * stored as 03:03 UTC, while 10 would form an invalid time and toISOString would throw.
 */
const deMadrugada = (dia: Dia, minuto: number) => new Date(`${dia}T00:0${minuto}:00-03:00`).toISOString()

/**
 * Keeps active people with an e-mail, no dismissal, at least one punch on record and a timesheet
 * in that month. The cut to the number of cases comes before linhaDe, so rows are worked out only
 * for those who will be used. With fewer people than cases, the last cases simply do not appear.
 */
function pessoasDoMes(mes: Mes, hoje: Dia, acervo: Acervo): PessoaDoEspelho[] {
  const agora = new Date(deMadrugada(hoje, 0))
  const postos = acervo<Posto>('postos')
  const { linhaDe } = montadorDoEspelho({
    mes,
    agora,
    postos,
    calendarios: calendariosDosPostos(postos, null),
    escalas: acervo<Lotacao>('escalas'),
    clientes: acervo<Cliente>('clientes'),
    empresas: acervo<Empresa>('empresas'),
  })
  const de = (colecao: string) => porPessoa(acervo<never>(colecao))
  const registros = {
    pontos: de('pontos'),
    ocorrencias: de('ocorrencias'),
    ajustes: de('frequencia_ajustes'),
    ferias: de('ferias'),
  }
  return acervo<Funcionario>('funcionarios')
    .filter(
      pessoa =>
        pessoa.email &&
        pessoa.status === 'Ativo' &&
        !pessoa.desligamentoEm &&
        registros.pontos.has(pessoa.id) &&
        temEspelhoNoMes(pessoa, mes, agora),
    )
    .slice(0, NO_PORTAL.length + NA_ASSINATURA.length)
    .map(pessoa => linhaDe(pessoa, registros).pessoaDoEspelho)
}

/**
 * The minutes after midnight tell the story in order: earlier version published at 0, opened at 1,
 * disputed at 2, replaced at 3, new version opened at 4 and answered at 5.
 */
function noPortal(
  { ficha, params, retrato }: PessoaDoEspelho,
  i: number,
  mes: Mes,
  dia: Dia,
  pago: boolean,
): DocumentoDeExemplo[] {
  const daVez = NO_PORTAL[i]!
  // The text cases are the ones with no answer. In a paid month they become an agreement, while a
  // reservation or a disagreement stays as it was.
  const caso = pago && typeof daVez === 'string' ? CONCORDOU : daVez
  const empresaId = ficha.empresaId ?? ''
  // The issue time is fixed to the start of the day because it goes into the HTML, and the hash
  // below is taken from that same HTML. Both must come from one string, or the stored hash would
  // not match the stored document.
  const html = montarEspelho({ ...params, emitidoEm: new Date(deMadrugada(dia, 0)) })
  const publicado = {
    retrato,
    empresaId,
    funcionarioId: ficha.id,
    tipo: 'espelho',
    referencia: mes,
    publicadoPor: QUEM_ENVIA,
    id: idDoDocumentoPublicado('espelho', empresaId, mes, ficha.id),
    titulo: `Espelho de ponto ${mesBr(mes)}`,
    hash: createHash('sha256').update(html).digest('hex'),
    publicadoEm: deMadrugada(dia, 3),
    abertoEm: caso === 'nem abriu' ? null : deMadrugada(dia, 4),
    ciencia: typeof caso === 'string' ? null : { ...caso, em: deMadrugada(dia, 5) },
  }
  // Copies the current document, then overrides what differs. The fields after the spread must
  // stay after it, and substituidoEm takes the new version's publication time, so the replacement
  // and the new publication share one instant.
  const anterior = {
    ...publicado,
    id: `${publicado.id}_anterior`,
    documentoId: publicado.id,
    motivo: 'republicado',
    substituidoEm: publicado.publicadoEm,
    substituidoPor: QUEM_ENVIA,
    publicadoEm: deMadrugada(dia, 0),
    abertoEm: deMadrugada(dia, 1),
    ciencia: { resposta: 'discordo', ressalva: DISCORDANCIA, em: deMadrugada(dia, 2) },
  }
  // Only the first person gets an earlier answer. The HTML is added to the published document
  // alone, so the earlier record does not carry it.
  return [
    documento(COLECAO_DOCUMENTOS_PUBLICADOS, { ...publicado, html }),
    ...(i ? [] : [documento(COLECAO_RESPOSTAS_ANTERIORES, anterior)]),
  ]
}

function naAssinatura(
  { ficha, retrato, params: { ano, mes } }: PessoaDoEspelho,
  i: number,
  hoje: Dia,
  ambiente: string,
  pago: boolean,
): DocumentoDeExemplo[] {
  const dia = `${hoje.slice(0, 7)}-01`
  const daVez = NA_ASSINATURA[i]!
  // In a paid month a case without an answer is rebuilt as agreed: { empresa: 'pendente' } becomes
  // agreed and signed by the company, and { vencido: true } loses its expiry. A refusal has a
  // resposta, so it is kept.
  const { resposta, motivo, empresa, vencido }: CasoDoEnvelope =
    pago && !daVez.resposta ? { ...CONCORDOU, empresa: daVez.empresa && 'assinou' } : daVez
  const montado = rascunhoDoEspelho({
    ficha,
    retrato,
    ano,
    mes,
    empresa: empresa && PELA_EMPRESA,
    caminho: '',
    arquivoId: '',
    idDaEmpresa: '',
  })
  // A person whose draft comes back with problems adds no envelope, and the rest of the sample
  // goes on.
  if ('problemas' in montado) return []
  const { documentos: arquivos, signatarios, ...pedido } = montado.rascunho
  const respondeuEm = deMadrugada(dia, 5)
  // Falsy entries are harmless when spread into the signers below, so whoever has not answered
  // gets neither resposta nor respondeuEm. A 'pendente' company falls into that case.
  const respostas = {
    assinar: resposta && { resposta, respondeuEm, ...(motivo && { motivo }) },
    aprovar: empresa === 'assinou' && { resposta: empresa, respondeuEm },
  }
  // An expired envelope has its deadline at 00:05 on the first of the month, and the present is
  // taken as 00:09 today, so it is already past even when today is the first. The others get ten
  // days from today.
  const caso: CasoDeExemplo = {
    ...pedido,
    id: `espelho-${ficha.id}`,
    criadoEm: deMadrugada(dia, 0),
    prazoEm: vencido ? respondeuEm : deMadrugada(somarDias(hoje, 10), 0),
    empresas: [ficha.empresaId ?? ''],
    arquivo: arquivos[0]!.nome,
    linhas: [pedido.titulo, '', 'Documento de exemplo.'],
    signatarios: signatarios.map(quem => ({
      ...quem,
      id: quem.papel,
      ...respostas[quem.papel === 'assinar' ? 'assinar' : 'aprovar'],
    })),
  }
  return documentosDoCaso(caso, { ambiente, agora: deMadrugada(hoje, 9) })
}

/** O mês passado: uns espelhos foram para o portal, outros para a assinatura eletrônica. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'folha/parametros', 'ponto'],
  gerar(hoje, acervo, ambiente) {
    const mes = mesAnterior(hoje.slice(0, 7))
    const dia = `${hoje.slice(0, 7)}-01`
    const pessoas = pessoasDoMes(mes, hoje, acervo)
    // Checked per person, since the payment day is looked up with the company each one belongs to.
    const pago = ({ ficha }: PessoaDoEspelho) => mesJaPago(acervo, ficha.empresaId, mes, hoje)
    // Both maps count from 0 within their own slice, which keeps i inside the matching list of
    // cases.
    return [
      ...pessoas.slice(0, NO_PORTAL.length).flatMap((pessoa, i) => noPortal(pessoa, i, mes, dia, pago(pessoa))),
      ...pessoas.slice(NO_PORTAL.length).flatMap((pessoa, i) => naAssinatura(pessoa, i, hoje, ambiente, pago(pessoa))),
    ]
  },
}
