/*
 * Takes one note through its submission to the Sefin until it is authorised, rejected, or left to
 * an error for a later attempt. Each attempt stores the signed DPS before sending it, and a stored
 * DPS makes the next run ask about it before sending again. Refusals steer the loop: a repeated
 * number leads to a lookup and perhaps a new number, and some codes change how the DPS is built.
 * All steps share `emCurso`, whose `nota` is replaced when the number changes.
 */
import { paraISO } from '@/data/calendario/fuso'
import { textoDoNo } from '@/data/servidor/governo/lerXml'
import { caminhoDosXmls, proximaDps, type XmlsDaNota } from './guardados'
import { type NfseLida, nfseEhDaNota, valoresAutorizados } from './lerNfse'
import { autorizarNota, comAMudanca, houve, mudarNota, type NotaEmCurso, numaRecusaSo } from './notaEmCurso'
import type { Sefin } from './sefin'
import { idDaDps, type JeitoDaDps, xmlDaDps } from './xmlDaNota'

/** A Sefin recusa a hora que, no relógio dela, ainda não chegou. */
export const haUmMinuto = (): Date => new Date(Date.now() - 60_000)

/**
 * Caps one run, counting both skipped numbers and resends with an adjusted DPS.
 */
const ENVIOS_POR_VEZ = 25
const DPS_REPETIDA = 'E0014'
/**
 * Each refusal code maps to the options merged into the next DPS. E0116 and E0120 set the same
 * option to opposite values.
 */
const JEITO_QUE_A_RECUSA_PEDE: Readonly<Record<string, JeitoDaDps>> = {
  E0116: { semInscricao: false },
  E0120: { semInscricao: true },
  E0619: { comAliquota: true },
  E0680: { baseAbaixoDoServico: true },
}

/**
 * The returned XML is merged into the document that already holds the sent DPS, so both stay side
 * by side.
 */
const guardarAutorizada = (emCurso: NotaEmCurso, nfse: NfseLida, alertas: string[] = []) =>
  autorizarNota(
    emCurso,
    {
      numeroNfse: nfse.numeroNfse,
      chaveAcesso: nfse.chaveAcesso,
      autorizadaEm: nfse.autorizadaEm,
      dhEmi: paraISO(textoDoNo(nfse.dps, 'dhEmi')) || nfse.autorizadaEm,
      valores: valoresAutorizados(nfse, emCurso.nota),
      alertas,
    },
    emCurso.banco.lote().mesclar(caminhoDosXmls(emCurso.raiz, emCurso.nota.id), { nfse: nfse.xml }),
  )

/**
 * The new number and the removal of the old XMLs share one transaction; a leftover DPS would make
 * a later run ask about a number that is no longer this note's.
 */
async function trocarDeNumero(emCurso: NotaEmCurso): Promise<void> {
  const numeroDps = await emCurso.banco.transacao(async t => {
    const proximo = await proximaDps(t, emCurso.raiz, emCurso.nota)
    comAMudanca(t, emCurso, { numeroDps: proximo }).apagar(caminhoDosXmls(emCurso.raiz, emCurso.nota.id))
    return proximo
  })
  // Updated only after the transaction ends, since the next DPS and the comparison in
  // `emitirNaSefin` read the number from here.
  emCurso.nota = { ...emCurso.nota, numeroDps }
}

/** Se a DPS já virou esta nota, guarda-a; se o número é de outra, passa ao seguinte. */
async function jaSaiu(emCurso: NotaEmCurso, sefin: Sefin): Promise<boolean> {
  const nfse = await sefin.notaDaDps(idDaDps(emCurso.nota))
  if (!nfse) return false
  const ehEsta = nfseEhDaNota(nfse, emCurso.nota)
  await (ehEsta ? guardarAutorizada(emCurso, nfse) : trocarDeNumero(emCurso))
  return ehEsta
}

/** A DPS fica gravada antes de sair: é por ela que, depois de uma queda, se sabe que é preciso perguntar. */
async function enviar(emCurso: NotaEmCurso, sefin: Sefin, jeito: JeitoDaDps) {
  const { banco, raiz, nota } = emCurso
  const emitidaEm = haUmMinuto()
  const dps = sefin.assinar(xmlDaDps(nota, emitidaEm, jeito))
  const lote = banco.lote().gravar(caminhoDosXmls(raiz, nota.id), { dps })
  await banco.escrever(comAMudanca(lote, emCurso, { situacao: 'processando', dhEmi: emitidaEm.toISOString() }))
  return sefin.enviarDps(dps)
}

export async function emitirNaSefin(emCurso: NotaEmCurso, sefin: Sefin): Promise<unknown> {
  const guardado = await emCurso.banco.ler<XmlsDaNota>(caminhoDosXmls(emCurso.raiz, emCurso.nota.id))
  // A false answer has two meanings: the Sefin has no such note, or the number belonged to another
  // and was changed. Either way the loop sends with the current number.
  if (guardado?.dps && (await jaSaiu(emCurso, sefin))) return
  // One object lives through all the sends, so adjustments add up from one DPS to the next.
  const jeito = {}
  // Each code is obeyed once. If E0619 comes back after the rate was included, it no longer counts
  // and the note ends up rejected.
  const atendidas = new Set<string>()
  for (let envio = 0; envio < ENVIOS_POR_VEZ; envio++) {
    const resposta = await enviar(emCurso, sefin, jeito)
    if ('nfse' in resposta) {
      if (!nfseEhDaNota(resposta.nfse, emCurso.nota)) throw new Error('A Sefin respondeu com uma nota que não é esta.')
      return guardarAutorizada(emCurso, resposta.nfse, resposta.alertas)
    }
    if (houve(resposta.recusas, DPS_REPETIDA)) {
      // Kept to tell apart the two meanings of false from `jaSaiu`: a changed number means try
      // again, the same number means the note is not visible yet.
      const repetido = emCurso.nota.numeroDps
      if (await jaSaiu(emCurso, sefin)) return
      if (emCurso.nota.numeroDps === repetido)
        throw new Error('A Sefin diz que já tem esta DPS, mas ainda não mostra a nota.')
      continue
    }
    const codigos = resposta.recusas.map(({ codigo }) => codigo)
    const comJeito = codigos.filter(codigo => Object.hasOwn(JEITO_QUE_A_RECUSA_PEDE, codigo) && !atendidas.has(codigo))
    if (!comJeito.length) {
      // O envio que ficou sem resposta pode ter entrado agora, e dar a nota por rejeitada deixaria emitir a segunda.
      if (guardado?.dps && (await jaSaiu(emCurso, sefin))) return
      return mudarNota(emCurso, { situacao: 'rejeitada', motivoRejeicao: numaRecusaSo(resposta.recusas) })
    }
    for (const codigo of comJeito) {
      atendidas.add(codigo)
      Object.assign(jeito, JEITO_QUE_A_RECUSA_PEDE[codigo])
    }
  }
  throw new Error('Muitos números desta série já foram usados fora do sistema. Uma série nova evita a espera.')
}
