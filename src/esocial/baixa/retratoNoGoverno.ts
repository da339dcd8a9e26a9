/*
 * Folds the downloaded events into a current picture: one portrait per person, and one list of
 * rubricas. For a person, `emVigor` first removes what was excluded or corrected, then `emOrdem`
 * sorts each type by its own date, the latest admission sets the employment, and later changes are
 * laid over it. Nothing is stored; both results are computed from the events on every call.
 */
import { compararTexto } from '@/data/texto/basico'
import type { ConteudosBaixados, ContratoNoGoverno, EventoBaixado, TrabalhadorNoGoverno } from './tipos'

/**
 * The content carries its receipt and arrival along, since sorting and the portrait still need
 * them.
 */
type Conteudo<T extends keyof ConteudosBaixados> = ConteudosBaixados[T] & Pick<EventoBaixado, 'nrRec' | 'dhRecepcao'>

/** Os de um tipo, na ordem de `quando`; no empate, na de chegada ao governo. */
const emOrdem = <T extends keyof ConteudosBaixados>(
  eventos: readonly EventoBaixado[],
  tipo: T,
  quando: (conteudo: Conteudo<T>) => string | undefined = () => '',
): Conteudo<T>[] =>
  eventos
    .filter(({ situacao, dados }) => situacao === 'baixado' && dados?.tipo === tipo)
    .map(({ dados, nrRec, dhRecepcao }) => ({ ...dados!.v, nrRec, dhRecepcao }) as Conteudo<T>)
    .sort((a, b) => compararTexto(quando(a), quando(b)) || compararTexto(a.dhRecepcao, b.dhRecepcao))

/**
 * Events without a CPF stay, as they can't be tied to someone else. Corrections count even if they
 * were themselves excluded, so excluding a correction doesn't bring the first version back.
 */
function emVigor(cpf: string, baixados: readonly EventoBaixado[]): EventoBaixado[] {
  const dela = baixados.filter(evento => !evento.cpf || evento.cpf === cpf)
  const excluidos = emOrdem(dela, 'exclusao').map(({ nrRecEvt }) => nrRecEvt)
  // Empty receipts are dropped from the set; otherwise one undefined would remove every event that
  // has no receipt.
  const fora = new Set([...excluidos, ...dela.map(({ retifica }) => retifica)].filter(Boolean))
  return dela.filter(({ nrRec }) => !fora.has(nrRec))
}

export function retratoNoGoverno(cpf: string, baixados: readonly EventoBaixado[]) {
  const eventos = emVigor(cpf, baixados)
  // A de um emprego antigo pode ter chegado, ou sido corrigida, depois da de agora.
  const admissao = emOrdem(eventos, 'admissao', ({ dtAdm }) => dtAdm).at(-1)
  const folha = emOrdem(eventos, 'remuneracao', ({ perApur }) => perApur).at(-1)
  // Changes or a termination alone are not enough for a portrait.
  if (!admissao && !folha) return null

  // A missing matrícula on either side counts as the same employment; only two different ones set
  // an event apart.
  const doVinculo = ({ matricula }: { matricula?: string }) =>
    !matricula || !admissao?.matricula || matricula === admissao.matricula
  // O que mudou num vínculo anterior não passa por cima de uma readmissão.
  const desdeAAdmissao = (dia: string | undefined) => !dia || dia >= (admissao?.dtAdm ?? '')
  // Checked by date only; the matrícula is tested just for contract changes and the termination.
  const cadastrais = emOrdem(eventos, 'alteracaoCadastral', v => v.dtAlteracao).filter(v =>
    desdeAAdmissao(v.dtAlteracao),
  )
  const contratuais = emOrdem(eventos, 'alteracaoContratual', v => v.dtAlteracao).filter(
    v => doVinculo(v) && desdeAAdmissao(v.dtAlteracao),
  )
  const saida = emOrdem(eventos, 'desligamento', v => v.dtDeslig).findLast(
    v => doVinculo(v) && desdeAAdmissao(v.dtDeslig),
  )
  // Admission first, then changes from oldest to newest: `Object.assign` lets the later value win,
  // and `findLast` takes the newest one filled in. Jornada is merged apart because the outer merge
  // would replace it whole, and a change bringing only the hours would lose the rest.
  const doContrato = [admissao, ...contratuais]
  // With matrículas 1 and 2 on the same payroll there is no telling which one applies, so
  // `matricula` is null and the full list is kept.
  const ultimaFolha = folha && {
    perApur: folha.perApur,
    matricula: folha.matriculas.length === 1 ? folha.matriculas[0]! : null,
    matriculas: folha.matriculas,
  }
  return {
    cpf,
    matricula: admissao?.matricula || ultimaFolha?.matricula || null,
    reciboDaAdmissao: admissao?.nrRec ?? null,
    admissaoRecebidaEm: admissao?.dhRecepcao ?? null,
    trabalhador: Object.assign({}, ...[admissao, ...cadastrais].map(v => v?.trabalhador)) as TrabalhadorNoGoverno,
    contrato: {
      ...Object.assign({}, ...doContrato.map(v => v?.contrato)),
      jornada: Object.assign({}, ...doContrato.map(v => v?.contrato?.jornada)),
    } as ContratoNoGoverno,
    dtAdm: admissao?.dtAdm ?? null,
    cadIni: admissao?.cadIni ?? null,
    dtBase: doContrato.findLast(v => v?.dtBase)?.dtBase ?? null,
    cnpjSindCategProf: doContrato.findLast(v => v?.cnpjSindCategProf)?.cnpjSindCategProf ?? null,
    sucessao: admissao?.sucessao ?? null,
    desligamento: saida ? { dtDeslig: saida.dtDeslig, mtvDeslig: saida.mtvDeslig } : null,
    ultimaFolha: ultimaFolha ?? null,
    alteracoes: cadastrais.length + contratuais.length,
  }
}

export type RetratoNoGoverno = NonNullable<ReturnType<typeof retratoNoGoverno>>

/** A última versão de cada linha da tabela de rubricas. */
export function rubricasNoGoverno(baixados: readonly EventoBaixado[]) {
  // With no date given to `emOrdem`, arrival order decides. Validity start is part of the id, so
  // the same code in two periods makes two rows.
  const linhas = emOrdem(baixados, 'rubrica').map(v => ({ ...v, id: [v.ideTabRubr, v.codRubr, v.iniValid].join('|') }))
  const ultimas = new Map<string, (typeof linhas)[number]>()
  // The newer event is laid over the older, so fields it doesn't carry, such as the description in
  // an exclusion, survive from before.
  for (const linha of linhas) ultimas.set(linha.id, { ...ultimas.get(linha.id), ...linha })
  // Numeric order puts code 2 before code 10.
  return [...ultimas.values()].sort((a, b) =>
    (a.codRubr ?? '').localeCompare(b.codRubr ?? '', 'pt-BR', { numeric: true }),
  )
}
