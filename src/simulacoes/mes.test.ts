// @vitest-environment happy-dom
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { diasSeguidos } from '@/escalas/agenda/quadro'
import type { Turno } from '@/escalas/tipos'
import type { CobrancaDoGestor } from '@/paineis/gestor/tipos'
import { digitarASaida, lerExcecoes } from './escalaEPonto'
import { abrirEscritorio } from './mes/escritorio'
import { lerInicio } from './mes/inicio'
import { criarMundo, ehDiaUtil, imaginar, type Pessoa, PRIMEIRO, postoEm, trabalha } from './mes/mundo'
import { abrirRua } from './mes/rua'
import { saltarPara, simular, type Vida } from './paraTestes'

/*
 * Um mês da rua: quem esteve em cada posto, e o que a tela inicial, as pendências e as exceções do ponto dizem disso ao escritório. Não
 * se acusa quem trabalhou, nem se cala um lugar vazio.
 */

const COMECA = '2026-08-28'
/** A que horas o relógio para, e as rotinas que correram entretanto, além das de sempre. */
const HORAS: Readonly<Record<string, readonly string[]>> = {
  '00:31': ['equipesDosPostos', 'semServico'],
  '05:52': ['situacaoDaManha'],
  '07:31': [],
  '08:52': ['concluirSaidas', 'rodadasDoGestor'],
  '09:31': [],
  '12:05': ['extrasDeQuemAfinalVeio'],
  '18:06': ['vagasDeAmanha'],
  '19:46': [],
}
const ROTINAS_DE_SEMPRE = ['alarmeDeFalta', 'pontosPorDizer']
const [DE_MADRUGADA, NO_ESCRITORIO, DE_MANHA, A_NOITE] = ['00:31', '08:52', '09:31', '19:46']
const CHAMADO_A_ULTIMA_HORA = '09:40'

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const mundo = inteira ? criarMundo(sorte.um([1, 1, 2, 4]), 6) : criarMundo(1, 3)
  const ultimo = inteira ? '2026-09-30' : '2026-09-05'
  const historia = imaginar(sorte, mundo, ultimo)
  const rua = abrirRua({ casa, sorte }, mundo, historia)
  const escritorio = abrirEscritorio(casa, mundo)

  // ── o que o escritório faz, no último dia útil antes de ser preciso ──
  const agenda: { dia: Dia; fazer: () => Promise<unknown> }[] = []
  function marcarAntesDe(dia: Dia, fazer: () => Promise<unknown>) {
    do dia = somarDias(dia, -1)
    while (!ehDiaUtil(dia))
    agenda.push({ dia: dia < COMECA ? COMECA : dia, fazer })
  }

  /** Vai alguém da reserva que trabalhe nos mesmos dias; se não há, o lugar fica vazio. */
  async function porNoLugar(
    { id, jornada, base }: Pessoa,
    postoId: string,
    dias: readonly Dia[],
    motivo: 'falta' | 'ferias',
  ) {
    const daReserva = mundo.pessoas.find(
      um => !um.postoId && um.jornada === jornada && um.base === base && !dias.some(dia => rua.foiChamada(um.id, dia)),
    )
    if (!daReserva || !(await escritorio.cobrir(daReserva.id, postoId, dias, jornada, id, motivo))) return
    for (const dia of dias) rua.chamar({ quem: daReserva.id, postoId, dia, jornada })
  }

  /** Um diarista, que chega a meio da manhã. */
  async function chamarAgora({ id, jornada }: Pessoa, postoId: string) {
    const livre = mundo.diaristas.find(um => !rua.foiChamada(um, hoje()))
    if (!livre || !(await escritorio.cobrir(livre, postoId, [hoje()], jornada, id, 'falta'))) return
    rua.chamar({ quem: livre, postoId, dia: hoje(), jornada, chega: CHAMADO_A_ULTIMA_HORA })
  }

  function marcarTudo() {
    for (const pessoa of historia.entram) marcarAntesDe(pessoa.admissao, () => escritorio.admitir(pessoa))
    for (const pessoa of historia.saem) marcarAntesDe(COMECA, () => escritorio.despedir(pessoa))
    for (const pessoa of historia.transferidas)
      marcarAntesDe(pessoa.transferida!.desde, () => escritorio.transferir(pessoa))
    for (const pessoa of historia.deFerias) {
      marcarAntesDe(COMECA, () => escritorio.marcarFerias(pessoa))
      const { de } = pessoa.ferias!
      const semEla = { ...pessoa, ferias: undefined }
      const dias = diasSeguidos(de, 30).filter(dia => dia <= ultimo && trabalha(semEla, dia))
      marcarAntesDe(de, () => porNoLugar(pessoa, pessoa.postoId, dias, 'ferias'))
    }
    for (const { a, b, aDia, bDia } of historia.trocas)
      marcarAntesDe([aDia, bDia].sort()[0]!, async () => {
        if (!(await escritorio.trocar(a.id, b.id, aDia, bDia))) return
        for (const [quem, folga, trabalha] of [
          [a, aDia, bDia],
          [b, bDia, aDia],
        ] as const)
          quem.trocas.set(folga, false).set(trabalha, true)
      })
    for (const { quem, dia, como } of historia.faltas) {
      const postoId = postoEm(quem, dia)
      if (como === 'avisada') marcarAntesDe(dia, () => porNoLugar(quem, postoId, [dia], 'falta'))
      if (como !== 'tarde' || !ehDiaUtil(dia)) continue
      if (quem.jornada.entrada < NO_ESCRITORIO) agenda.push({ dia, fazer: () => chamarAgora(quem, postoId) })
      marcarAntesDe(somarDias(dia, 5), () => escritorio.lancarAtestado(quem.id, dia))
    }
  }

  // ── o que se diz, lido contra o que aconteceu ──
  const ditas = new Set<string>()
  /** O mesmo engano conta uma vez. */
  function anotar(assunto: string, resposta: 'acusacoes' | 'erradas', dia: Dia, oQue: string) {
    const chave = `${assunto} ${resposta} ${dia} ${oQue}`
    if (!ditas.has(chave)) balanco.anotar(assunto, resposta, `${dia} ${oQue}`)
    ditas.add(chave)
  }
  const faltou = (id: string, dia: Dia) => historia.faltou(id, dia) && !rua.veio(id, dia)

  async function conferirInicio() {
    const dia = hoje()
    const linhas = await lerInicio(casa)
    const comoEsta = rua.comoEstao()
    for (const { id, nome, clienteId } of mundo.postos) {
      const cliente = mundo.clientes.find(um => um.id === clienteId)!.nome
      const dito = linhas('postos-incompletos').find(linha => linha.startsWith(`${nome} · ${cliente} —`))
      const situacao = comoEsta.get(id)
      if (situacao === 'depende' || !!dito === (situacao === 'falta gente')) balanco.anotar('postos', 'certas')
      else if (dito) anotar('postos', 'acusacoes', dia, `${dito}, e tinha toda a gente`)
      else anotar('postos', 'erradas', dia, `${nome} com gente a menos, e não se diz`)
    }
    for (const cartao of ['chegada-de-hoje', 'turnos-sem-sinal'] as const)
      for (const linha of linhas(cartao)) {
        const id = /^(\S+) · .*(?:não apareceu|ainda não bateu)/i.exec(linha)?.[1]
        if (!id) continue
        if ([dia, somarDias(dia, -1)].some(um => faltou(id, um))) balanco.anotar('quem falta', 'certas')
        else anotar('quem falta', 'acusacoes', dia, linha)
      }
    for (const linha of linhas('faltas-sem-justificativa')) {
      const [, id, dias] = /^(\S+) — dias? ([\d/ ·]+)$/.exec(linha) ?? []
      for (const dito of dias?.split(' · ') ?? []) {
        const qual = diasSeguidos(PRIMEIRO, 30).find(um => diaEMes(um) === dito)!
        if (faltou(id!, qual)) balanco.anotar('faltas', 'certas')
        else anotar('faltas', 'acusacoes', qual, `${id} com falta sem justificativa`)
      }
    }
  }

  async function conferirExcecoes() {
    for (const { funcionarioId: id, data, tipo, oQue } of await lerExcecoes(casa, PRIMEIRO, hoje())) {
      const esqueceu = rua.feitos.some(um => um.quem === id && um.dia === data && um.esqueceuASaida)
      if (tipo !== 'dia-aberto' || !esqueceu) {
        anotar('exceções do ponto', 'acusacoes', data, `${id}: ${oQue}`)
        continue
      }
      balanco.anotar('exceções do ponto', 'certas')
      await digitarASaida(casa, id, data)
    }
  }

  /** As faltas que já se disseram a alguém. */
  const cobradas = new Set<string>()
  async function conferirPendencias() {
    const turnos = mapaPorId(await casa.ler<Turno>('turnos'))
    const cobrancas = await casa.ler<CobrancaDoGestor>('gestor_cobrancas')
    for (const { reguaId, itens, motivoEncerramento } of cobrancas) {
      const ditos = itens.flatMap(({ chave = '' }) => turnos.get(chave.split('/')[1] ?? '') ?? [])
      for (const { funcionarioId: id, data } of ditos) cobradas.add(`${id} ${data}`)
      // De quem foi ajudar o posto do lado, diz-se que no seu não esteve.
      const vieram = ditos.filter(({ funcionarioId: id, data }) =>
        rua.feitos.some(um => um.quem === id && um.dia === data && !um.ajuda),
      )
      if (reguaId === 'operacoes.sem-comparecimento')
        for (const { funcionarioId: id, data } of vieram) anotar('pendências', 'acusacoes', data, `${id} não veio`)
      if (motivoEncerramento === 'saiu-da-janela' && vieram.length && vieram.length === ditos.length)
        anotar('pendências', 'acusacoes', vieram[0]!.data, 'encerrada "sem registro", e as batidas tinham chegado')
    }
    for (const { quem, dia, como } of historia.faltas) {
      const [chave, depois] = [`${quem.id} ${dia}`, diasSeguidos(somarDias(dia, 1), 7)]
      if (como !== 'calada' || !depois.some(um => um <= hoje() && diaDaSemana(um) % 6 > 0)) continue
      // De muitas de uma vez, só as primeiras trazem o nome.
      if (cobrancas.some(({ maisItens }) => maisItens > 0)) cobradas.add(chave)
      if (cobradas.has(chave)) balanco.anotar('pendências', 'certas')
      else anotar('pendências', 'erradas', dia, `a falta de ${quem.id} não chegou a ninguém`)
    }
  }

  // ── os dias ──
  async function agir(dia: Dia) {
    for (const ato of agenda) if (ato.dia === dia) await ato.fazer()
    if (diaDaSemana(dia) === 5) await escritorio.publicarSemana(somarDias(dia, 3))
    await casa.servidor.gatilhos.esperar()
  }
  await escritorio.abrir()
  marcarTudo()
  await agir(COMECA)
  for (let dia = somarDias(COMECA, 3); dia <= ultimo; dia = somarDias(dia, 1)) {
    if (dia >= PRIMEIRO) rua.comecar(dia)
    for (const [hora, rotinas] of Object.entries(HORAS)) {
      await saltarPara(casa, dia, hora)
      await rua.chegarem()
      for (const rotina of [...ROTINAS_DE_SEMPRE, ...rotinas]) await casa.rotina(rotina)
      await casa.servidor.gatilhos.esperar()
      if (hora === NO_ESCRITORIO && ehDiaUtil(dia)) await agir(dia)
      if (dia < PRIMEIRO) continue
      if (
        hora === DE_MANHA ||
        hora === A_NOITE ||
        (hora === DE_MADRUGADA && [...rua.comoEstao().values()].includes('falta gente'))
      )
        await conferirInicio()
      if (hora === DE_MANHA && ehDiaUtil(dia)) await conferirExcecoes()
    }
    await conferirPendencias()
  }
}

simular({ nome: 'Um mês da rua', comeca: COMECA, viver })
