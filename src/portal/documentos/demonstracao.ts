/*
 * Builds the demonstration papers of the one person who enters the portal: payslips, time sheets,
 * a paper waiting for a signature and the record of having agreed to receive papers this way. It
 * reads from the acervo what other parts have already generated, and for months without data it
 * derives or invents content from a draw seeded by person and month. Each payslip and time sheet
 * is paired with a planned reaction, from not opened to answered, and an acknowledgement repeats
 * the hash of the paper it refers to.
 */
import { createHash } from 'node:crypto'
import { Instante } from '@nuvem/comum/valores'
import type { Ferias } from '@/afastamentos/tipos'
import { type CasoDeExemplo, documentosDoCaso } from '@/assinaturas/demonstracao/documento'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { COLECAO_ADESOES_CONTRACHEQUE, VERSAO_DO_TERMO_DE_ADESAO } from '@/comunicacao/publicados/adesao'
import {
  type CienciaDoDocumento,
  COLECAO_DOCUMENTOS_PUBLICADOS,
  idDoDocumentoPublicado,
} from '@/comunicacao/publicados/publicado'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import {
  type Dia,
  diaDaSemana,
  diasDoMes,
  type Mes,
  mesAnterior,
  proximaCompetencia,
  somarDias,
} from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { paraISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { somaDe } from '@/data/empresa/somaDe'
import { soDigitos } from '@/data/texto/basico'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { jsonCanonico } from '@/folha/contracheques/assinaturas'
import { COLECAO_CONTRACHEQUES, type Contracheque, idDoContracheque } from '@/folha/contracheques/contracheque'
import type { DocumentoDePagamento } from '@/folha/contracheques/documento'
import { mesJaPago } from '@/ponto/espelho/demonstracao'
import { montadorDoEspelho } from '@/ponto/espelho/linhasDoEspelho'
import { montarEspelho } from '@/ponto/espelho/papel/espelho'
import type { Ponto } from '@/ponto/tipos'

/**
 * Shared by payslips and time sheets, and also used to date the agreement before the oldest time
 * sheet.
 */
const MESES = 14
const { uid, funcionarioId } = QUEM_ENTRA.portal
const DO_DP = 'Rosana Teixeira'

const resumo = (texto: string): string => createHash('sha256').update(texto).digest('hex')
const as = (dia: Dia, hora: string): string => paraISO(`${dia}T${hora}`)

/**
 * The two strings are stages without an answer; an object is an answer, to which the time, the
 * user and the hash are added when the paper is built. The code tells them apart with typeof, so a
 * new stage must also be a string.
 */
type OQueFez = Omit<CienciaDoDocumento, 'em' | 'uid' | 'hash'> | 'só abriu' | 'nem abriu'

const CONCORDOU = { resposta: 'concordo' } as const

/** Do mês passado para trás; os outros, "Concordo". O do mês passado só espera por ela enquanto não se paga. */
const DOS_ESPELHOS: readonly OQueFez[] = [
  'nem abriu',
  CONCORDOU,
  { resposta: 'ressalva', ressalva: 'No dia 12 fiquei até as 15h, e a saída ficou com o horário da escala.' },
  CONCORDOU,
  { resposta: 'discordo', ressalva: 'Entreguei atestado ao supervisor e o dia aparece como falta.' },
]
/**
 * Position 0 is the newest payslip: not opened, then acknowledged, then opened without an answer.
 * The empty object is an acknowledgement with nothing more to say, and older months beyond the
 * table get the same.
 */
const DOS_CONTRACHEQUES: readonly OQueFez[] = ['nem abriu', {}, 'só abriu']

function batidasDoMes(
  mes: Mes,
  { horaEntrada, horaSaida, diasFolga = [] }: Lotacao,
  ferias: readonly Ferias[],
): Ponto[] {
  // The seed has nothing but the person and the month, so a month's draws do not depend on the day
  // the demonstration is generated.
  const sorteio = criarSorteio(`espelho ${funcionarioId} ${mes}`)
  const feriados = feriadosDoAno(Number(mes.slice(0, 4)), { local: { uf: 'RJ', municipio: 'Rio de Janeiro' } })
  // A day counts as worked when it is no day off, holiday or vacation, both ends of the vacation
  // included, and a 3% chance of absence does not strike. The draw comes last, so days already
  // excluded do not use one up; reordering the conditions would change the invented months.
  const trabalhou = (dia: Dia) =>
    !diasFolga?.includes(diaDaSemana(dia)) &&
    !feriados.has(dia) &&
    !ferias.some(({ inicio, fim }) => inicio <= dia && dia <= fim) &&
    !sorteio.chance(0.03)
  // The filter goes through the whole month before any punch is made, so the absence draws come
  // before the minute draws in the sequence.
  return diasDoMes(mes)
    .filter(trabalhou)
    .flatMap(dia => {
      // Each punch is a clock time plus drawn minutes: -5 on 06:00 gives 05:55. The break starts
      // by 10:10 at the latest and ends at 11:10 at the earliest, so it lasts at least an hour.
      // The person's own entry and exit times win over the defaults.
      const marcas = [
        ['Entrada', horaEntrada ?? '06:00', sorteio.inteiro(-8, 4)],
        ['Saída Almoço', '10:00', sorteio.inteiro(-10, 10)],
        ['Retorno Almoço', '11:00', sorteio.inteiro(10, 14)],
        ['Saída', horaSaida ?? '14:20', sorteio.inteiro(0, 9)],
      ] as const
      // The position in the list makes the id unique within the day, as in 2026-02-03-0 to
      // 2026-02-03-3.
      return marcas.map(([tipo, hora, minutos], i) => ({
        id: `${dia}-${i}`,
        funcionarioId,
        tipo,
        data: new Date(Date.parse(as(dia, hora)) + minutos * 60_000).toISOString(),
      }))
    })
}

/**
 * Makes one time sheet for each of the months before the current one, newest first. The sources
 * are filtered to the person once, outside the loop, and only the punches are split by month.
 */
function espelhos(ficha: Funcionario, hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const postos = acervo<Posto>('postos')
  const escalas = acervo<Lotacao>('escalas').filter(lotacao => lotacao.funcionarioId === funcionarioId)
  const ferias = acervo<Ferias>('ferias').filter(registro => registro.funcionarioId === funcionarioId)
  const batidas = acervo<Ponto>('pontos').filter(ponto => ponto.funcionarioId === funcionarioId)
  const registros = (colecao: string) => porPessoa(acervo<never>(colecao))
  // The present moment is fixed at the start of the given day, so the sheets do not vary with the
  // clock of the machine.
  const comum = {
    agora: new Date(as(hoje, '00:00')),
    postos,
    escalas,
    calendarios: calendariosDosPostos(postos, null),
    clientes: acervo<Cliente>('clientes'),
    empresas: acervo<Empresa>('empresas'),
  }
  const empresaId = ficha.empresaId ?? ''
  return Array.from({ length: MESES }, (_, i) => {
    // With today at 2026-03-10, the first round gives 2026-02, and the sheet is dated 2026-03-01,
    // the first day after the month it covers.
    const mes = mesAnterior(hoje.slice(0, 7), i + 1)
    const dia = `${proximaCompetencia(mes)}-01`
    const doRelogio = batidas.filter(({ data }) => String(data).startsWith(mes))
    // A single existing punch in the month is enough to use the existing ones alone; the two
    // sources are not mixed. Inventing them takes the first lotação of the person, so at least one
    // must exist for such months.
    const pontos = doRelogio.length ? doRelogio : batidasDoMes(mes, escalas[0]!, ferias)
    const { pessoaDoEspelho } = montadorDoEspelho({ ...comum, mes }).linhaDe(
      { ...ficha, pontoDesde: ficha.admissao },
      {
        pontos: new Map([[funcionarioId, pontos]]),
        ocorrencias: registros('ocorrencias'),
        ajustes: registros('frequencia_ajustes'),
        ferias: new Map([[funcionarioId, ferias]]),
      },
    )
    // The issue time is tied to the month and not to the present, since it goes into the HTML and
    // the hash is taken from that HTML.
    const html = montarEspelho({ ...pessoaDoEspelho.params, emitidoEm: new Date(as(dia, '08:00')) })
    const hash = resumo(html)
    // Only the newest sheet looks at the payroll: if its month is already paid, it counts as
    // agreed in place of the 'nem abriu' in the table. Positions 1 to 4 follow the table and the
    // rest agree.
    const fez = mesJaPago(acervo, empresaId, mes, hoje) && i === 0 ? CONCORDOU : (DOS_ESPELHOS[i] ?? CONCORDOU)
    // The times follow one another on the same day: published at 08:05, opened at 18:20, answered
    // at 18:25. An unopened sheet has neither of the last two, and a string stage leaves the
    // acknowledgement null.
    return documento(COLECAO_DOCUMENTOS_PUBLICADOS, {
      id: idDoDocumentoPublicado('espelho', empresaId, mes, funcionarioId),
      funcionarioId,
      empresaId,
      tipo: 'espelho',
      referencia: mes,
      titulo: `Espelho de ponto ${mesBr(mes)}`,
      html,
      hash,
      publicadoPor: DO_DP,
      publicadoEm: as(dia, '08:05'),
      abertoEm: fez === 'nem abriu' ? null : as(dia, '18:20'),
      ciencia: typeof fez === 'string' ? null : { ...fez, uid, hash, em: as(dia, '18:25') },
    })
  })
}

/** O mesmo salário, com os vales e as compras de outro mês. */
function deOutroMes(modelo: DocumentoDePagamento, competencia: Mes, pagoEm: Dia): DocumentoDePagamento {
  const sorteio = criarSorteio(`contracheque ${funcionarioId} ${competencia}`)
  // Only meal voucher lines that carry a deduction are redrawn: 24 days make 24 × 276 = 6,624. The
  // pharmacy line appears in about four months out of ten, with a multiple of 100. The model
  // itself is not changed, as lines are copied or passed through.
  const verbas = [
    ...modelo.verbas.map(verba => {
      if (!verba.descricao.startsWith('Vale-refeição') || !verba.desconto) return verba
      const dias = sorteio.inteiro(23, 27)
      return { ...verba, referencia: `${dias} dias`, desconto: dias * 276 }
    }),
    ...(sorteio.chance(0.4)
      ? [{ codigo: null, descricao: 'Farmácia conveniada', referencia: null, desconto: sorteio.inteiro(18, 95) * 100 }]
      : []),
  ]
  // Must come after the lines are ready. The earnings are untouched, so their total still holds,
  // and the net amount is worked out again from both totals.
  const totalDescontos = somaDe(verbas, ({ desconto }) => desconto ?? 0)
  return {
    ...modelo,
    competencia,
    verbas,
    totalDescontos,
    liquido: modelo.totalProventos - totalDescontos,
    pagamento: { data: pagoEm },
  }
}

/** Os que a folha fechada publicou, e para trás deles os dos meses em que ainda não há folha de exemplo. */
function contracheques(acervo: Acervo): DocumentoDeExemplo[] {
  const daFolha = acervo<Contracheque>(COLECAO_CONTRACHEQUES)
    .filter(contracheque => contracheque.funcionarioId === funcionarioId && contracheque.tipo === 'mensal')
    .sort((a, b) => (a.competencia < b.competencia ? 1 : -1))
  // The newest monthly payslip serves as the model for months without one; if there is none, no
  // payslips are made.
  const ultimo = daFolha[0]
  if (!ultimo) return []
  return Array.from({ length: MESES }, (_, i) => {
    const competencia = mesAnterior(ultimo.competencia, i)
    // Payment falls on the 5th of the following month: 2026-02 is paid on 2026-03-05.
    const pagoEm = `${proximaCompetencia(competencia)}-05`
    const publicado = daFolha.find(um => um.competencia === competencia)
    const papel = publicado?.documento ?? deOutroMes(ultimo.documento, competencia, pagoEm)
    // A payslip that already exists keeps its own document and hash together; a derived one is
    // hashed from its canonical JSON.
    const hash = publicado?.hash ?? resumo(jsonCanonico(papel))
    const fez = DOS_CONTRACHEQUES[i] ?? {}
    const publicadoEm = publicado?.publicadoEm ?? Instante.deMillis(Date.parse(as(pagoEm, '09:00')))
    // Opened and acknowledged nine hours after publication: a derived payslip published at 09:00
    // is answered at 18:00.
    const depois = (horas: number) => Instante.deMillis(publicadoEm.toMillis() + horas * 3_600_000)
    return documento(COLECAO_CONTRACHEQUES, {
      id: idDoContracheque(ultimo.empresaId, competencia, 'mensal', funcionarioId),
      funcionarioId,
      empresaId: ultimo.empresaId,
      competencia,
      tipo: 'mensal',
      documento: papel,
      hash,
      publicadoPor: ultimo.publicadoPor,
      publicadoEm,
      abertoEm: fez === 'nem abriu' ? null : depois(9),
      ciencia: typeof fez === 'string' ? null : { uid, hash, em: depois(9) },
    } satisfies Contracheque)
  })
}

/** Um papel que espera a assinatura dela. */
function paraAssinar(ficha: Funcionario, hoje: Dia, ambiente: string): DocumentoDeExemplo[] {
  const { nome, cpf = '', email = '', empresaId = '' } = ficha
  // Created two days before the given day, so the paper is already waiting when the person enters.
  const criadoEm = as(somarDias(hoje, -2), '10:10')
  const titulo = 'Termo de uso do armário'
  const caso: CasoDeExemplo = {
    id: `portal-${funcionarioId}`,
    titulo,
    pasta: `Contratos/${hoje.slice(0, 4)}`,
    modo: 'assinatura',
    ordem: 'paralela',
    mensagem: 'Qualquer dúvida, fale com o Departamento Pessoal.',
    prazoDias: 5,
    lembreteACadaDias: 0,
    origem: { tipo: 'avulso' },
    campos: [],
    empresas: [empresaId],
    criadoEm,
    arquivo: 'termo-do-armario.pdf',
    linhas: [titulo, '', nome, '', 'Documento de exemplo.'],
    signatarios: [
      {
        id: 'p1',
        nome,
        cpf: soDigitos(cpf),
        email,
        celular: null,
        fatores: [],
        rubricarTodas: false,
        funcionarioId,
        papel: 'assinar',
        ordem: 1,
        canais: ['email'],
        canalDoLink: 'email',
      },
    ],
  }
  return documentosDoCaso(caso, { ambiente, agora: as(hoje, '09:00') })
}

/** A pessoa que entra no portal tem mais de um ano de papéis, com tudo o que se pode ter respondido a eles. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/contracheques', 'ponto/espelho', 'assinaturas'],
  gerar(hoje, acervo, ambiente) {
    // All these papers belong to this one person, so without their record the part contributes
    // nothing.
    const ficha = acervo<Funcionario>('funcionarios').find(({ id }) => id === funcionarioId)
    if (!ficha) return []
    // The agreement is dated MESES + 1 months back: for a day in 2026-03 that is 2024-12-05, ahead
    // of the oldest time sheet, for 2025-01 and published on 2025-02-01.
    return [
      ...contracheques(acervo),
      ...espelhos(ficha, hoje, acervo),
      ...paraAssinar(ficha, hoje, ambiente),
      documento(COLECAO_ADESOES_CONTRACHEQUE, {
        id: uid,
        uid,
        funcionarioId,
        versao: VERSAO_DO_TERMO_DE_ADESAO,
        em: Instante.deMillis(Date.parse(as(`${mesAnterior(hoje.slice(0, 7), MESES + 1)}-05`, '19:00'))),
      }),
    ]
  },
}
