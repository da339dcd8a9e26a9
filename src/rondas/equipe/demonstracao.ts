/*
 * Builds the sample data for people in the field: a live position and a trail for each, plus a
 * short exchange of messages from the day before. gerar picks the people and the places, rastroDe
 * walks each person round three places up to their last signal, and the final trail point becomes
 * the live position, so map and trail agree. It reads what other parts have already put in the
 * acervo and returns documents without storing them.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import type { PessoaNaRua, PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import type { MensagemDeCampo } from '@/comunicacao/recados/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Posicao } from '@/data/mapa/posicao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'

const PESSOAS = 12
const MINUTO = 60_000
const HORAS_DE_RASTRO = 7
/** Há quantos minutos cada um deu o último sinal; o resto, agora mesmo. */
const SILENCIOS = [0, 0, 0, 300, 0, 9]

const iso = (ms: number): string => new Date(ms).toISOString()
const arredondar = (graus: number): number => Number(graus.toFixed(6))

/** De um lugar a outro em linha reta, um ponto a cada meio minuto. */
const caminho = (de: Posicao, ate: Posicao, pontos: number): Posicao[] =>
  Array.from({ length: pontos }, (_, i) => ({
    lat: de.lat + ((ate.lat - de.lat) * (i + 1)) / pontos,
    lng: de.lng + ((ate.lng - de.lng) * (i + 1)) / pontos,
  }))

/** O dia de quem anda de posto em posto: fica um tempo em cada um, e vai ao seguinte. */
function rastroDe(quem: PessoaNaRua, lugares: readonly Posicao[], fim: number): PontoDoRastro[] {
  // Seeded by uid, so the same person gets the same sequence of draws. Adding or moving a draw
  // below changes every later one in that trail.
  const sorteio = criarSorteio(`rastro ${quem.uid}`)
  const pontos: PontoDoRastro[] = []
  const anotar = ({ lat, lng }: Posicao, ms: number) => {
    const em = iso(ms)
    // Up to 6 hundred-thousandths of a degree each way, near 7 m in latitude, imitating GPS noise.
    // It is drawn separately for lat and lng.
    const treme = () => sorteio.inteiro(-6, 6) / 1e5
    const lugar = { lat: arredondar(lat + treme()), lng: arredondar(lng + treme()) }
    const { uid, nome, funcionarioId } = quem
    pontos.push({ uid, nome, funcionarioId, ...lugar, em, precisaoM: sorteio.inteiro(5, 22), dia: diaNoFuso(em) })
  }
  // Starting seven hours before `fim` guarantees at least one point, which gerar relies on when it
  // takes the last one.
  let agora = fim - HORAS_DE_RASTRO * 60 * MINUTO
  for (let parada = 0; agora < fim; parada++) {
    const aqui = lugares[parada % lugares.length]!
    // The stay is cut at `fim`, so no point is dated at or after it.
    const saida = Math.min(fim, agora + sorteio.inteiro(25, 80) * MINUTO)
    for (; agora < saida; agora += 2 * MINUTO) anotar(aqui, agora)
    // From 16 to 30 half-minute steps make a walk of 8 to 15 minutes. The modulo leads from the
    // last place back to the first.
    for (const passo of caminho(aqui, lugares[(parada + 1) % lugares.length]!, sorteio.inteiro(16, 30))) {
      if (agora >= fim) break
      anotar(passo, agora)
      agora += MINUTO / 2
    }
  }
  return pontos
}

function quemEstaNaRua(acervo: Acervo): PessoaNaRua[] {
  const lotacoes = acervo<Lotacao>('escalas').filter(({ funcionarioNome }) => funcionarioNome)
  // Aparelhos are tied to a ficha by the person's name alone; a name with no lotação gives null.
  const fichaDe = (nome: string) => lotacoes.find(l => l.funcionarioNome === nome)?.funcionarioId ?? null
  const comTelefone = acervo<Aparelho>('aparelhos')
    .filter(({ tipo, bloqueado, usuarioNome }) => tipo === 'campo' && !bloqueado && usuarioNome)
    .map(({ usuarioUid, usuarioNome }) => ({
      uid: usuarioUid,
      nome: usuarioNome,
      role: 'Colaborador',
      funcionarioId: fichaDe(usuarioNome),
    }))
  const doColaborador = lotacoes.find(l => l.funcionarioId === QUEM_ENTRA.colaborador.funcionarioId)
  const queEntram = [
    {
      uid: QUEM_ENTRA.colaborador.uid,
      nome: doColaborador?.funcionarioNome ?? QUEM_ENTRA.colaborador.nome,
      role: 'Colaborador',
      funcionarioId: QUEM_ENTRA.colaborador.funcionarioId,
    },
    { ...QUEM_ENTRA.supervisor, role: 'Operacional' },
  ]
  // Compared by name, because the same person could otherwise appear twice under different uids.
  const nomes = new Set([...comTelefone, ...queEntram].map(({ nome }) => nome))
  // Quem está lotado num posto não anda pelos outros.
  const daSupervisao = acervo<Funcionario>('funcionarios')
    .filter(({ nome, setor, status }) => setor === 'OPERAÇÕES' && status === 'Ativo' && !nomes.has(nome))
    .map(({ id, nome }) => ({ uid: `exemplo-rua-${id}`, nome, role: 'Operacional', funcionarioId: id }))
  // The cut falls on the end of the list, so the supervision is the first to lose places. The
  // order also matters to gerar, which uses the index to choose places and silence.
  return [...comTelefone, ...queEntram, ...daSupervisao].slice(0, PESSOAS)
}

/** O que a central e quem está na rua se disseram na véspera. */
function conversa(ontem: Dia): DocumentoDeExemplo[] {
  const { uid, nome } = QUEM_ENTRA.colaborador
  const falas = [
    ['central', '14:05', 'O portão da doca 2 ficou aberto. Pode conferir?'],
    ['campo', '14:09', 'Conferi e fechei. O cadeado está gasto, precisa trocar.'],
    ['central', '14:11', 'Obrigado! Já pedi um novo ao almoxarifado.'],
  ] as const
  // Each message is read forty seconds after it is sent: 14:05:00 and 14:05:40. The offset is
  // written out, so the machine's own zone has no influence.
  return falas.map(([origem, hora, texto], i) =>
    documento<MensagemDeCampo>('mensagens', {
      id: `mensagem-${i + 1}`,
      threadUid: uid,
      texto,
      origem,
      autenticacao: null,
      confiancaFacial: null,
      deNome: origem === 'central' ? QUEM_ENTRA.operacoes.nome : nome,
      em: paraISO(`${ontem}T${hora}:00-03:00`),
      lidaEm: paraISO(`${ontem}T${hora}:40-03:00`),
    }),
  )
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  // For a day already over, the trails stop at its end; for today, they stop at the present
  // moment.
  const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
  const postos = acervo<Posto>('postos').filter(({ geo }) => geo)
  // Fewer than three located postos cannot give a person three different places, so nothing is
  // generated, not even the conversation.
  if (postos.length < 3) return []
  // Os postos de um cliente ficam no mesmo lugar: por eles, a supervisão inteira estaria junta.
  const clientes = [...agruparPor(postos, ({ clienteId }) => clienteId).values()].map(([posto]) => posto!)
  const naRua = quemEstaNaRua(acervo).flatMap((quem, i) => {
    const lugares = quem.role === 'Operacional' ? clientes : postos
    // Each person starts one place further on: the first gets places 0, 1 and 2, the second 1, 2
    // and 3, wrapping at the end.
    const dele = [0, 1, 2].map(n => lugares[(i + n) % lugares.length]!.geo!)
    // By position in the list, the fourth person fell silent 300 minutes ago and the sixth 9
    // minutes ago; those beyond SILENCIOS count as 0.
    const rastro = rastroDe(quem, dele, agora - (SILENCIOS[i] ?? 0) * MINUTO)
    const { lat, lng, em, precisaoM } = rastro.at(-1)!
    const aoVivo: PosicaoAoVivo & { id: string } = { id: quem.uid, ...quem, lat, lng, em, precisaoM }
    return [
      documento('equipe_localizacoes', aoVivo),
      // Pelo lugar na fila, e não pela hora: semeados outra vez, são os mesmos pontos, e não o dobro.
      ...rastro.map((ponto, n) => documento('equipe_rastro', { id: `${quem.uid}_${n}`, ...ponto })),
    ]
  })
  return [...naRua, ...conversa(somarDias(hoje, -1))]
}

/**
 * gerar reads funcionários, lotações, postos and aparelhos from the acervo, so the parts that
 * supply them have to run first.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'ponto/aparelhos'],
  gerar,
}
