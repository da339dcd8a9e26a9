import type { OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { type Filtro, passaNosFiltros } from '@nuvem/comum/consulta'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { tudoOQueValeu } from '@/data/passado/passado'
import { emLista } from '@/data/texto/basico'
import type { Ator } from '@/sessao/permissoes/ator'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { estaAoAlcance, limitesDaPessoa } from '@/sessao/permissoes/limites'
import { veredictoDaPessoa } from '../agenda/cobrir/conferenciaDaCobertura'
import { ausenciasDaFrequencia } from '../agenda/rotulosDeAusencia'
import { MS_POR_HORA } from '../agenda/turno'
import { saiuDoPosto } from '../relatorios/livroDoPosto'
import type { LiberacaoDeEmergencia, Lotacao, MovimentoDoPosto, Posto, Remanejo, TrocaDeEscala, Turno } from '../tipos'
import { leiDoRemanejo } from '../trocar/leiDoRemanejo'
import { diasComFalta } from '../trocar/remanejo'
import { expedientesDosPostos } from '../valendo/expedientes'
import { turnosValendo } from '../valendo/turnosValendo'
import { diasAusentes } from './ausencias'
import { conferirVolta, diasDeVolta, diasTrocadosAgora, recusaPorCobrirNoutroPosto } from './diasDeVolta'
import { aplicarLiberacoes } from './liberacoes'
import { type PessoaNaRegua, reguaDaLei } from './reguaDaLei'
import type { VeredictoDaLei } from './veredicto'

/** O que uma regra de gravação tem à mão. */
export interface NaGravacao {
  quem: Ator
  outro: OutroRegistro
  procurar: Procura
}

const semNome = () => null
const comecoDoMes = (dia: Dia): Dia => `${dia.slice(0, 7)}-01`

function vidaDaPessoa({ quem, outro, procurar }: NaGravacao, id: string, de: Dia, ate: Dia) {
  const dela = <T>(colecao: string, ...filtros: Filtro[]) =>
    procurar<T>(colecao, [['funcionarioId', '==', id], ...filtros])
  // Meses inteiros, com uma semana de cada lado: os turnos gravados juntos dividem a mesma leitura.
  const inicio = somarDias(comecoDoMes(de), -7)
  const fim = somarDias(comecoDoMes(ate), 31 + 7)
  // Como na tela: para quem não lê o motivo das ausências, vale a situação delas.
  const detalhes = mapaPorId(
    leColecaoInteira('ocorrencias_detalhe', quem) ? dela<DetalheDaOcorrencia>('ocorrencias_detalhe') : [],
  )
  const escalas = dela<Lotacao>('escalas')
  const turnos = dela<Turno>('turnos', ['data', '>=', inicio], ['data', '<=', fim])
  const daEscala = escalas.flatMap(lotacao => tudoOQueValeu(lotacao, 'postoId'))
  const postoIds = new Set([...daEscala, ...turnos.map(({ postoId }) => postoId)])
  const postos = [...postoIds].map(id => ({ ...outro('postos', id), id }) as Posto)
  return {
    pessoa: { ...outro('funcionarios', id), id } as Funcionario,
    escalas,
    expedientes: expedientesDosPostos({ postos, config: outro('config', 'dp') }),
    turnos,
    ferias: dela<Ferias>('ferias'),
    ocorrencias: [
      ...dela<Ocorrencia>('ocorrencias').map(fato => ({ ...detalhes.get(fato.id), ...fato })),
      ...ausenciasDaFrequencia(dela('frequencia_ajustes', ['data', '>=', inicio], ['data', '<=', fim])),
    ],
  }
}

/** O que barra a mudança, fora o que uma liberação deste posto deixa passar. */
function bloqueiosQueFicam({ outro, procurar }: NaGravacao, veredicto: VeredictoDaLei, postoId: string): string[] {
  if (!veredicto.bloqueios.length) return []
  const liberacoes = procurar<LiberacaoDeEmergencia>('liberacoes_emergencia', [['valeAte', '>=', hoje()]])
  const contexto = { postoId, clienteId: outro('postos', postoId)?.clienteId as string | undefined }
  return aplicarLiberacoes(veredicto, liberacoes, agoraEmISO(), contexto).bloqueios
}

const FORA_DA_VISTA = 'A pessoa tem horas ou ausência num posto que você não vê: peça a quem vê todos os postos.'

/** A mesma gravação, só com os registros da pessoa que quem grava também lê. */
function soComOQueVe(gravacao: NaGravacao): NaGravacao {
  const { quem } = gravacao
  return {
    quem,
    procurar: (colecao, filtros) => {
      const limites = limitesDaPessoa(colecao as ColecaoConhecida, quem)
      return gravacao
        .procurar<{ id: string }>(colecao, filtros)
        .filter(({ id, ...dados }) => passaNosFiltros(limites, { id, dados })) as never
    },
    outro: (colecao, id, quando) => {
      const dados = gravacao.outro(colecao, id, quando)
      const esconde = colecao === 'funcionarios' && dados && !estaAoAlcance(colecao, quem, { id: String(id), dados })
      return esconde ? null : dados
    },
  }
}

/** Barra-se por tudo o que está gravado; a frase só conta do que a pessoa pode ler. */
function porQueBarra(gravacao: NaGravacao, bloqueios: (gravacao: NaGravacao) => readonly string[]): string | null {
  if (!bloqueios(gravacao).length) return null
  return bloqueios(soComOQueVe(gravacao)).join(' ') || FORA_DA_VISTA
}

/** A conta da tela, refeita com o que está gravado: entram os postos que quem escala não vê, e o turno de outra aba. */
export const porQueNaoCobre = (gravacao: NaGravacao, { id, funcionarioId, postoId, data, horario = '' }: Turno) =>
  ehDiaIso(data)
    ? porQueBarra(gravacao, vista => {
        const vida = vidaDaPessoa(vista, funcionarioId, data, data)
        const semEste = { ...vida, turnos: vida.turnos.filter(turno => turno.id !== id) }
        const alvo = { postoId, dias: [data], horario, hoje: hoje(), nomeDoPosto: semNome }
        return bloqueiosQueFicam(vista, veredictoDaPessoa(semEste, alvo, true), postoId)
      })
    : 'O turno não diz de que dia é.'

function bloqueiosDoRemanejo(gravacao: NaGravacao, remanejo: Remanejo, dias: readonly Dia[]): string[] {
  const { id, funcionarioId, escalaId, paraPostoId, horario } = remanejo
  const { pessoa: ficha, turnos: publicados, ...vida } = vidaDaPessoa(gravacao, funcionarioId, dias[0]!, dias.at(-1)!)
  const { escalas: lotacoes, expedientes } = vida
  const turnos = turnosValendo(publicados, { lotacoes, pessoas: [ficha], expedientes })
  const escala = lotacoes.find(lotacao => lotacao.id === escalaId)
  if (!escala) return ['A lotação de que a pessoa sairia não existe mais.']
  const ausentes = diasAusentes(funcionarioId, vida.ferias, vida.ocorrencias)
  const comFalta = diasComFalta(turnos)
  const fora = dias.filter(dia => ausentes.has(dia) || comFalta.has(dia))
  if (fora.length) return [`A pessoa está ausente em ${emLista(fora.map(diaEMes))}.`]
  const dados = { ...vida, ficha, turnos: turnos.filter(({ remanejoId }) => remanejoId !== id) }
  const pedido = { escala, paraPostoId, horario, hojeISO: hoje(), ausentes }
  return bloqueiosQueFicam(gravacao, leiDoRemanejo(pedido, dias, dados, semNome), paraPostoId)
}

export function porQueNaoRemaneja(gravacao: NaGravacao, remanejo: Remanejo): string | null {
  const dias = [...(remanejo.dias ?? [])].sort()
  return dias.length && dias.every(ehDiaIso)
    ? porQueBarra(gravacao, vista => bloqueiosDoRemanejo(vista, remanejo, dias))
    : 'O remanejo não diz em que dias é.'
}

/** A troca lançada para este dia leva a sua própria liberação; fora dela, tira-se a pessoa do outro posto antes. */
function liberadoPelaTroca(gravacao: NaGravacao, { id, postoId }: Lotacao, dia: Dia, veredicto: VeredictoDaLei) {
  const noDia = (campo: 'aDia' | 'bDia') =>
    gravacao.procurar<TrocaDeEscala>('escalas_trocas', [[campo, '==', dia]]).filter(t => t.estado === 'aprovada')
  const trocas = [
    ...noDia('aDia').filter(({ bEscalaId }) => bEscalaId === id),
    ...noDia('bDia').filter(({ aEscalaId }) => aEscalaId === id),
  ]
  const liberou = ({ liberadaPor }: TrocaDeEscala) =>
    veredicto.bloqueiosDetalhados.every(bloqueio => liberadaPor?.regras.includes(bloqueio.id))
  return trocas.some(liberou) || (trocas.length > 0 && !bloqueiosQueFicam(gravacao, veredicto, postoId).length)
}

/** Trocar um dia da lotação não tira a pessoa da folga em que ela cobre outro posto. */
export function porQueNaoVoltaAoDia(gravacao: NaGravacao, antes: Lotacao, depois: Lotacao): string | null {
  const voltam = diasDeVolta(antes, depois, diasTrocadosAgora(antes, depois, hoje())).sort()
  if (!voltam.length) return null
  return porQueBarra(gravacao, ({ procurar }) => {
    const turnos = procurar<Turno>('turnos', [
      ['funcionarioId', '==', depois.funcionarioId],
      ['data', '>=', somarDias(voltam[0]!, -1)],
      ['data', '<=', somarDias(voltam.at(-1)!, 1)],
    ])
    const preso = voltam.find(dia => {
      const veredicto = conferirVolta(depois, dia, turnos)
      return veredicto.bloqueios.length > 0 && !liberadoPelaTroca(gravacao, depois, dia, veredicto)
    })
    return preso ? [recusaPorCobrirNoutroPosto(depois.funcionarioNome, preso)] : []
  })
}

/** Desfazer na hora uma saída não é assumir o posto de novo. Quem diz a hora é o livro, que só o servidor escreve. */
const acabouDeSair = ({ procurar }: NaGravacao, { funcionarioId, postoId }: Lotacao): boolean =>
  procurar<MovimentoDoPosto>('postos_movimentos', [
    ['funcionarioId', '==', funcionarioId],
    ['em', '>=', somarDias(hoje(), -1)],
  ]).some(m => saiuDoPosto(m) && m.postoId === postoId && Date.now() - Date.parse(m.em) < MS_POR_HORA)

/** A régua de quem assume um posto: a idade e os documentos do vigilante. */
export function porQueNaoAssume(gravacao: NaGravacao, lotacao: Lotacao): string | null {
  const porque = porQueBarra(gravacao, vista => {
    const pessoa = vista.outro('funcionarios', lotacao.funcionarioId) as PessoaNaRegua | null
    return bloqueiosQueFicam(vista, reguaDaLei({ jornada: lotacao, pessoa, hojeISO: hoje() }), lotacao.postoId)
  })
  return porque && !acabouDeSair(gravacao, lotacao) ? porque : null
}
