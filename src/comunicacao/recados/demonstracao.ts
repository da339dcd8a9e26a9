/*
 * Generates the sample conversations of the demonstration. People in equipe_localizacoes who have
 * no messages yet are each paired with one script from CONVERSAS, and its lines become dated
 * messages. Summaries are then built over both the existing and the new messages, so that each
 * thread has its entry in mensagens_conversas.
 */
import { fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { PosicaoAoVivo } from '../posicao/posicaoAoVivo'
import { outroLado, resumirConversa } from './resumirConversa'
import type { LadoDoRecado, MensagemDeCampo } from './tipos'

const MINUTO = 60_000

interface Conversa {
  /**
   * Age of the last line in minutes; the earlier ones are placed before it.
   */
  haMin: number
  /** ">" é quem está na rua, "<" a central. */
  falas: readonly `${'>' | '<'} ${string}`[]
  /** Quantas das últimas ninguém leu. */
  porLer?: number
}

const CONVERSAS: readonly Conversa[] = [
  {
    haMin: 6,
    falas: ['> Quem me rende ainda não chegou.', '> Posso ficar mais meia hora, depois tenho médico.'],
    porLer: 2,
  },
  {
    haMin: 35,
    falas: ['< Confirme a chave do gerador, por favor.', '> Está comigo, no chaveiro azul.', '< Perfeito, obrigado.'],
  },
  {
    haMin: 80,
    falas: ['< 🚨 ALARME: ATENÇÃO: entre em contato com a central IMEDIATAMENTE.', '> Estou bem, o telefone caiu.'],
    porLer: 1,
  },
  {
    haMin: 5 * 60,
    falas: ['> A cancela do estacionamento travou aberta.', '< A manutenção chega às 15h. Fique na entrada até lá.'],
    porLer: 1,
  },
  { haMin: 26 * 60, falas: ['< Sua escala de domingo mudou para as 7h.', '> Certo, combinado.'] },
  { haMin: 3 * 24 * 60, falas: ['> Acabou o álcool em gel da portaria.', '< Vai com o supervisor amanhã.'] },
]

export const parte: ParteDaDemonstracao = {
  depoisDe: ['rondas/equipe'],
  gerar(hoje, acervo) {
    // Capped at the end of the demonstration day, so no message is dated after that day or after
    // the present moment.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    const minuto = agora - (agora % MINUTO)
    const jaDitas = acervo<MensagemDeCampo>('mensagens')
    const pessoas = acervo<PosicaoAoVivo & { id: string }>('equipe_localizacoes')
    const comConversa = new Set(jaDitas.map(({ threadUid }) => threadUid))
    const semConversa = pessoas.filter(({ uid }) => !comConversa.has(uid))
    // Scripts are cut to the number of people available, which keeps semConversa[i] defined.
    // porLer counts from the end: with two lines and porLer 1, the first is read and the second is
    // not.
    const ditas = CONVERSAS.slice(0, semConversa.length).flatMap(({ haMin, falas, porLer = 0 }, i) => {
      const { uid, nome } = semConversa[i]!
      return falas.map((fala, n): MensagemDeCampo => {
        const origem = fala.startsWith('>') ? 'campo' : 'central'
        // Lines stand three minutes apart and the last falls exactly haMin ago. For haMin 35 with
        // three lines, they land 41, 38 and 35 minutes back.
        const em = paraISO(minuto - (haMin + (falas.length - 1 - n) * 3) * MINUTO)
        return {
          id: `recado-${i + 1}-${n + 1}`,
          threadUid: uid,
          texto: fala.slice(2),
          origem,
          deNome: origem === 'campo' ? nome : QUEM_ENTRA.operacoes.nome,
          autenticacao: null,
          confiancaFacial: null,
          em,
          lidaEm: n < falas.length - porLer ? em : null,
        }
      })
    })
    const nomes = new Map(pessoas.map(({ uid, nome }) => [uid, nome]))
    const resumos = [...agruparPor([...jaDitas, ...ditas], ({ threadUid }) => threadUid)].map(([uid, mensagens]) => {
      const ultima = mensagens.toSorted((a, b) => Date.parse(a.em) - Date.parse(b.em)).at(-1)!
      // What waits for one side is what the other wrote and is still unread. The first script, two
      // unread lines from the field, gives central 2 and campo 0.
      const porLer = (lado: LadoDoRecado) =>
        mensagens.filter(({ origem, lidaEm }) => origem === outroLado(lado) && !lidaEm).length
      const contagem = { central: porLer('central'), campo: porLer('campo') }
      // Someone with messages but no position takes the name signed on the latest message.
      return resumirConversa(nomes.get(uid) ?? ultima.deNome, ultima, contagem)
    })
    return [
      ...ditas.map(mensagem => documento('mensagens', mensagem)),
      ...resumos.map(resumo => documento('mensagens_conversas', resumo)),
    ]
  },
}
