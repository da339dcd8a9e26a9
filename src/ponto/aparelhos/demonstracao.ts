/*
 * Builds the sample documents for devices and time clocks: registered devices, their health, their
 * failure counts and their stops. Every date is counted back in minutes from one reference
 * instant, which gerar fixes and hands down as the function ha. The path starts from the devices,
 * punches, posts, clients and employees already in acervo. Clocks found there are shown as
 * healthy, and two extra ones carry the problems. Ids and instants are reused between documents,
 * so a stop, the health record that points to it and the failures must keep agreeing.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Posto } from '@/escalas/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { DOCUMENTO_DAS_APARENCIAS, normalizarAparencia } from '../aparencia/aparencia'
import type { DispositivoPareado, Ponto } from '../tipos'
import { ehRelogioDePonto } from './dispositivo'
import { avaliarRelogio } from './saude/avaliarRelogio'
import type { ParadaDoRelogio, SaudeDoRelogio } from './saude/saude'
import { idDasFalhas, indiceDaHora } from './telemetria/falhas'
import { MS_POR_MINUTO } from './tempo'

/**
 * The unit here is the minute, so HORA is 60 and DIA is 1440; ha turns these into milliseconds.
 */
const HORA = 60
const DIA = 24 * HORA
const SEM_CORREIO = { ok: false, motivo: 'não configurado' }

/** O instante de tantos minutos atrás. */
type Ha = (minutos: number) => number

/**
 * Its id appears twice in gerar: in the list of models and in the device that uses it.
 */
const RECEPCAO = normalizarAparencia({
  id: 'recepcao',
  nome: 'Recepção',
  tema: 'claro',
  corDestaque: '#059669',
  fundo: { tipo: 'degrade', cor: '#ffffff', cor2: '#dcfce7' },
  hora: { fonte: 'fina' },
  textos: { boasVindas: 'Bom trabalho!', aposBatida: 'Obrigado, e até a próxima.' },
  botao: { forma: 'pilula' },
})

/**
 * The argument sinal is the age in minutes of the last access, and must stay under 90 days so that
 * the first access comes earlier. campos is spread last, so it overrides the defaults for type,
 * platform and version. The battery and closed-session instants exist only when campos brings the
 * matching value; a battery of 0 would still count.
 */
function aparelho(id: string, sinal: number, ha: Ha, campos: Partial<Aparelho>): DocumentoDeExemplo {
  const ultimoAcesso = new Date(ha(sinal)).toISOString()
  return documento('aparelhos', {
    id: `aparelho-${id}`,
    usuarioUid: `exemplo-${id}`,
    tipo: 'navegador',
    plataforma: 'Android',
    versaoApp: campos.tipo ? '2.4 (42)' : 'navegador',
    primeiroAcesso: new Date(ha(90 * DIA)).toISOString(),
    ultimoAcesso,
    ...(campos.bateria !== undefined && { bateriaEm: ultimoAcesso }),
    ...(campos.sessaoEncerradaPor && { sessaoEncerradaEm: ultimoAcesso }),
    ...campos,
  })
}

/**
 * A time clock signalled 1 minute ago and is charging at 100; an events tablet has been quiet for
 * 6 days at 64. A missing type becomes 'ponto', in line with ehRelogioDePonto, which takes
 * anything but 'eventos' as a clock.
 */
const tabletDe = (dispositivo: DispositivoPareado, ha: Ha): DocumentoDeExemplo => {
  const dePonto = ehRelogioDePonto(dispositivo)
  return aparelho(dispositivo.id, dePonto ? 1 : 6 * DIA, ha, {
    usuarioNome: `${dispositivo.nome} (${dePonto ? 'relógio' : 'check-in eventos'})`,
    dispositivoPareadoId: dispositivo.id,
    dispositivoTipo: dispositivo.tipo ?? 'ponto',
    tipo: 'relogio',
    modelo: 'Tablet 10"',
    bateria: dePonto ? 100 : 64,
    carregando: dePonto,
  })
}

/** Um de cada situação. */
function aparelhosDasPessoas(pessoas: readonly Funcionario[], ha: Ha): DocumentoDeExemplo[] {
  const celular = { tipo: 'campo', modelo: 'Celular 6"' } as const
  const computador = { plataforma: 'Windows', modelo: 'Computador Windows' }
  // The position in this list sets both the id and the person: the first case is pessoa-1 and
  // takes pessoas[0]. With fewer active employees than cases, the remaining devices have no user
  // name.
  const casos: [sinal: number, Partial<Aparelho>][] = [
    [2, { ...celular, bateria: 76, apelido: 'Celular da ronda' }],
    [3, { ...celular, bateria: 24 }],
    [1, { ...celular, bateria: 4 }],
    [5 * HORA, { ...celular, bateria: 9, versaoApp: '2.3 (41)', atualizar: true, atualizarVersaoBase: '2.3 (41)' }],
    [3 * DIA, { ...celular, bloqueado: true, apelido: 'Perdido no ônibus' }],
    [2 * HORA, { ...computador, sessaoEncerradaPor: 'saiu' }],
    [DIA, { ...computador, sessaoEncerradaPor: 'fechou' }],
    [45 * DIA, { plataforma: 'iPhone', modelo: 'iPhone' }],
  ]
  return casos.map(([sinal, campos], i) =>
    aparelho(`pessoa-${i + 1}`, sinal, ha, { usuarioNome: pessoas[i]?.nome, ...campos }),
  )
}

/** Um relógio ligado cuja câmera parou, e outro que saiu de uso depois de ficar sem sinal. */
function relogiosComProblema(cliente: Cliente, ha: Ha): DocumentoDeExemplo[] {
  const doCliente = { clienteId: cliente.id, postoId: null, postosIds: [] }
  const calado: DispositivoPareado = { id: 'dispositivo-doca', nome: 'Relógio da Doca', ativo: true, ...doCliente }
  const antigo: DispositivoPareado = { id: 'dispositivo-obra', nome: 'Relógio do Canteiro', ativo: false, ...doCliente }
  // Opens the stop 3 hours after it began, so desde must be at least 180 or the opening would fall
  // after the reference instant. With 7 * HORA, the id ends in _420, the start is 420 minutes ago
  // and the opening 240.
  const parada = (relogio: DispositivoPareado, desde: number, campos: Partial<ParadaDoRelogio>): ParadaDoRelogio => ({
    id: `${relogio.id}_${desde}`,
    dispositivoId: relogio.id,
    dispositivoNome: relogio.nome,
    onde: cliente.nome,
    tipo: 'sem_sinal',
    desdeMs: ha(desde),
    abertoEmMs: ha(desde - 3 * HORA),
    avisoAbertura: SEM_CORREIO,
    ...campos,
  })
  const falhas = { camera: 4, reconhecimento: 1 }
  const aberta = parada(calado, 7 * HORA, { tipo: 'calado', falhas })
  // Five hours ago falls inside the stop that began seven hours ago, so the failures belong to it.
  const horaIndice = indiceDaHora(ha(5 * HORA))
  // The last signal is 1 minute old, as in tabletDe, while the last punch is where the stop
  // begins: the tablet is on but nobody is recorded. The episode copies the id and start of the
  // open stop.
  const saude: SaudeDoRelogio = {
    id: calado.id,
    avaliadoEmMs: ha(0),
    situacao: 'parado',
    primeiraBatidaMs: ha(60 * DIA),
    ultimaBatidaMs: aberta.desdeMs,
    ultimoSinalMs: ha(1),
    episodio: { id: aberta.id, tipo: 'calado', desdeMs: aberta.desdeMs },
  }
  // Only the first clock gets a tablet and a health record. Its closed stop runs in order: start
  // at 12960 minutes ago, opening 180 minutes later, return after 320 and closing after 330. The
  // other clock's stop closes after two days with no return.
  return [
    ...[calado, antigo].map(relogio => documento('dispositivos', relogio)),
    tabletDe(calado, ha),
    documento('relogios_saude', saude),
    documento('relogios_falhas', {
      id: idDasFalhas(calado.id, horaIndice),
      dispositivoId: calado.id,
      horaIndice,
      contagem: falhas,
    }),
    ...[
      aberta,
      parada(calado, 9 * DIA, { voltouEmMs: ha(9 * DIA - 320), fechadoEmMs: ha(9 * DIA - 330) }),
      parada(antigo, 20 * DIA, { fechadoEmMs: ha(18 * DIA), motivoFechamento: 'desativado' }),
    ].map(cada => documento('relogios_episodios', cada)),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['ponto'],
  gerar(hoje, acervo) {
    // When hoje is a past day, the end of that day wins over the current time, so nothing is dated
    // after the day being shown.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    const ha: Ha = minutos => agora - minutos * MS_POR_MINUTO
    const dispositivos = acervo<DispositivoPareado>('dispositivos')
    const relogios = dispositivos.filter(ehRelogioDePonto)
    const doPosto = agruparPor(acervo<Ponto>('pontos'), ({ postoId }) => postoId)
    // Punches are looked up by the clock's main post; a post without punches yields an empty list.
    const saudes = relogios.map(({ id, postoId }) => {
      const batidas = (doPosto.get(postoId) ?? []).map(({ data }) => Date.parse(data))
      const saude = avaliarRelogio({ id, ativo: true, anterior: undefined, batidas, ultimoSinalMs: ha(1) }, agora)
      // An episode found by the evaluation is replaced by a normal situation, which leaves the
      // problems to relogiosComProblema.
      return documento('relogios_saude', { ...saude, ...(saude.episodio && { situacao: 'normal', episodio: null }) })
    })
    // Needs at least one post, whose client must be in acervo; the third clock used below must
    // exist too.
    const { clienteId } = acervo<Posto>('postos')[0]!
    const cliente = acervo<Cliente>('clientes').find(({ id }) => id === clienteId)!
    const emAtividade = acervo<Funcionario>('funcionarios').filter(({ status }) => status === 'Ativo')
    return [
      documento('config', { id: DOCUMENTO_DAS_APARENCIAS, modelos: [RECEPCAO], padraoId: 'original' }),
      documento('dispositivos', { id: relogios[2]!.id, aparenciaId: RECEPCAO.id }),
      ...saudes,
      ...dispositivos.map(dispositivo => tabletDe(dispositivo, ha)),
      ...aparelhosDasPessoas(emAtividade, ha),
      ...relogiosComProblema(cliente, ha),
    ]
  },
}
