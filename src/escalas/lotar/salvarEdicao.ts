import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { lerDocumentoAtual, seVierATempo } from '@/data/gravacao/leituraAnterior'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import { pluralizar } from '@/data/texto/basico'
import { aparelhoAtendePosto } from '@/ponto/bater/postosDoRelogio'
import type { DispositivoPareado } from '@/ponto/tipos'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import { diasDeVolta, diasTrocadosAgora } from '../conferir/diasDeVolta'
import { lerMotivoParaNaoVoltar } from '../conferir/voltarAoDia'
import type { DiaAjustado, Jornada, Lotacao, Posto } from '../tipos'
import { ajustesDaTroca } from '../trocar/troca'
import type { Cadastros } from './cadastros'
import { camposQueDiferem, pedemOutraPublicacao, recortarCampos } from './camposDoLote'
import { jornadaParaGravar } from './conferirLotacao'
import { juntarDiasAjustados, limparDiasAjustados, semASerie } from './diasAjustados'
import { gravarLotacao } from './gravarLotacao'

export type FormularioDaEdicao = Jornada & { postoId: string; diasAjustados: DiaAjustado[] }

/** O que o aviso da tela oferece para desfazer. */
export type UltimaAcao = { texto: string } & (
  | { tipo: 'lote'; loteId: string }
  | { tipo: 'repeticao'; escalaId: string; serieId: string }
  | { tipo: 'encerrada'; lotacao: Lotacao }
)

async function relerLotacao(id: string): Promise<Lotacao> {
  const guardada = await lerDocumentoAtual('escalas', id)
  if (!guardada) throw new Error('a lotação não existe mais.')
  return { ...guardada, id } as Lotacao
}

const atendeOPosto = (relogio: DispositivoPareado, posto: Posto | undefined): boolean =>
  !!posto && aparelhoAtendePosto(relogio, posto.id, posto.clienteId)

/** Com os relógios do posto anterior na trava, a pessoa não conseguiria bater no novo. */
async function relogiosQueFicam(marcados: readonly string[], de: Posto | undefined, para: Posto | undefined) {
  const relogios = marcados.length ? await lerUmaVez<DispositivoPareado>('dispositivos') : []
  const saem = relogios.filter(relogio => atendeOPosto(relogio, de) && !atendeOPosto(relogio, para))
  return marcados.filter(id => !saem.some(relogio => relogio.id === id))
}

/** Os dias que um colega assumiu, ou passou a esta pessoa, numa troca que está valendo. */
async function diasEmTroca(escalaId: string, dias: readonly Dia[]): Promise<Set<Dia>> {
  const lidas = await Promise.all(
    (['aDia', 'bDia'] as const).map(campo => lerComValores('escalas_trocas', campo, dias)),
  )
  const dela = lidas
    .flat()
    .filter(({ estado, aEscalaId, bEscalaId }) => estado === 'aprovada' && [aEscalaId, bEscalaId].includes(escalaId))
  return new Set(dela.flatMap(troca => ajustesDaTroca(troca, 'a').map(({ data }) => data)))
}

/**
 * Do corte em diante, some o dia trocado que só repete o que a escala nova já manda. O de uma troca com um colega fica: se
 * a escala voltar ao que era, os dois trabalhariam nele.
 */
async function semOsQueSeRepetem(escalaId: string, dias: DiaAjustado[], jornada: Jornada, corte: Dia) {
  const ficam = limparDiasAjustados(dias, jornada, corte)
  const repetidos = dias.filter(dia => !ficam.includes(dia)).map(({ data }) => data)
  if (!repetidos.length) return dias
  const combinados = await seVierATempo(
    () => diasEmTroca(escalaId, repetidos),
    async () => new Set(repetidos),
  )
  return dias.filter(dia => ficam.includes(dia) || combinados.has(dia.data))
}

/** Num dia em que folgava, e que por isso não tem turno publicado. */
const voltaATrabalhar = (antes: Lotacao, depois: Lotacao, hoje: Dia): boolean =>
  diasDeVolta(antes, depois, diasTrocadosAgora(antes, depois, hoje)).length > 0

interface Edicao {
  /** Como estava quando o formulário abriu. */
  aberta: Lotacao
  form: FormularioDaEdicao
  aPartirDe?: Dia
  hoje: Dia
  cadastros: Pick<Cadastros, 'postoDe' | 'pessoaDe'>
}

export interface EdicaoSalva {
  transferida: boolean
  /** Trabalha noutros dias, ou noutro posto. */
  outrosDias: boolean
  relogiosTirados: number
  /** Os dias que outra pessoa trocou antes. */
  mantidos: Dia[]
}

const jornadaNoPosto = ({ postoId, ...jornada }: Jornada & Pick<Lotacao, 'postoId'>) => ({
  ...jornadaParaGravar(jornada),
  postoId: postoId ?? '',
})

export const salvarEdicao = (edicao: Edicao): Promise<EdicaoSalva> => refazerSeMudou(() => gravarAEdicao(edicao))

async function gravarAEdicao({ aberta, form, hoje, aPartirDe = hoje, cadastros }: Edicao): Promise<EdicaoSalva> {
  const guardada = await relerLotacao(aberta.id)
  // Quem só trocou um dia não desfaz a transferência nem o horário que um colega acabou de gravar.
  const { postoId, ...juntada } = juntarOuRecusar(
    jornadaNoPosto(aberta),
    jornadaNoPosto(form),
    jornadaNoPosto(guardada),
  )
  const transferida = postoId !== guardada.postoId
  const posto = cadastros.postoDe(postoId)
  const marcados = guardada.dispositivosPermitidos ?? []
  const relogios = transferida ? await relogiosQueFicam(marcados, cadastros.postoDe(guardada.postoId), posto) : marcados
  const jornada = jornadaParaGravar(juntada)
  const { lista, mantidos } = juntarDiasAjustados(guardada.diasAjustados, aberta.diasAjustados, form.diasAjustados)
  const corte = ehDiaIso(aPartirDe) && aPartirDe < hoje ? aPartirDe : hoje
  const diasAjustados = await semOsQueSeRepetem(aberta.id, lista, jornada, corte)
  await gravarLotacao(
    aberta.id,
    {
      ...jornada,
      postoId,
      postoNome: posto?.nome ?? '',
      funcionarioNome: cadastros.pessoaDe(aberta.funcionarioId)?.nome ?? '',
      diasAjustados,
      ...(transferida && { dispositivosPermitidos: relogios }),
    },
    {
      relida: guardada,
      // Apagar um dia-base que a escala nem usa não é mudar de jornada.
      troca: { atual: { ...guardada, ...jornadaParaGravar(guardada) }, aPartirDe },
    },
  )
  const mudada = { ...jornada, postoId }
  const outrosDias =
    pedemOutraPublicacao(recortarCampos(mudada, camposQueDiferem(guardada, mudada))) ||
    voltaATrabalhar(guardada, { ...guardada, ...mudada, diasAjustados }, hoje)
  return { transferida, outrosDias, relogiosTirados: marcados.length - relogios.length, mantidos }
}

export const diasRepetidos = (quantos: number): string => pluralizar(quantos, 'dia repetido', 'dias repetidos')

export function avisoDaEdicao(
  { transferida, outrosDias, relogiosTirados }: EdicaoSalva,
  repetidos: number,
  daTransferencia = 'Transferida de posto.',
): string {
  const daJornada = repetidos
    ? `Jornada salva e ${diasRepetidos(repetidos)} nos próximos meses.`
    : 'Jornada atualizada.'
  const frases = [
    transferida ? daTransferencia : daJornada,
    relogiosTirados &&
      `${pluralizar(relogiosTirados, 'relógio do posto anterior saiu', 'relógios do posto anterior saíram')} da trava de ponto.`,
    transferida && repetidos && `${diasRepetidos(repetidos)} no posto novo.`,
    outrosDias && SE_JA_SE_PUBLICOU,
  ]
  return frases.filter(Boolean).join(' ')
}

const DATAS_NO_AVISO = 4

export const avisoDosMantidos = (dias: readonly Dia[]): string =>
  `${pluralizar(dias.length, 'dia que outra pessoa trocou agora há pouco ficou como estava', 'dias que outra pessoa trocou agora há pouco ficaram como estavam')}: ${dias.slice(0, DATAS_NO_AVISO).map(diaBr).join(', ')}.`

/** Responde se há dias em que a pessoa volta a trabalhar. */
export const desfazerRepeticao = (escalaId: string, serieId: string, hoje: Dia): Promise<boolean> =>
  refazerSeMudou(() => tirarASerie(escalaId, serieId, hoje))

async function tirarASerie(escalaId: string, serieId: string, hoje: Dia): Promise<boolean> {
  const guardada = await relerLotacao(escalaId)
  const diasAjustados = semASerie(guardada.diasAjustados, serieId, hoje)
  const depois = { ...guardada, diasAjustados }
  const emOutroPosto = await seVierATempo(
    () => lerMotivoParaNaoVoltar(guardada, depois, diasTrocadosAgora(guardada, depois, hoje)),
    async () => null,
  )
  if (emOutroPosto) throw new Error(emOutroPosto)
  await gravarLotacao(escalaId, { diasAjustados }, { desfazer: true, relida: guardada })
  return voltaATrabalhar(guardada, depois, hoje)
}
