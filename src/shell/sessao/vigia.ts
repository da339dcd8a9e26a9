import { sondarConexao } from '../erros/sondarConexao'

export const CHAVE_DO_SINAL = 'tarvo:sessao:ultimoSinal'
const CHAVE_DA_ABA = 'tarvo:sessao:abaViva'
const CANAL = 'tarvo:sessao'
const PERGUNTA = 'alguem-ai?'
const RESPOSTA = 'estou-aqui'
const TRAVA = 'tarvo:sessao:aberta'

const SINAL_VELHO_MS = 60_000
const INTERVALO_DO_SINAL_MS = 10_000
const ESPERA_DA_RESPOSTA_MS = 400

/** Uma página que já passou pela conferência não é mais encerrada por ela. */
let sessaoConfirmadaNestaPagina = false

/** Sem sinal nenhum (navegador que nunca abriu o sistema) a sessão vive; sinal no futuro é relógio mexido. */
function sessaoMorta(outraAbaRespondeu: boolean, ultimoSinalMs: number | null, agoraMs: number): boolean {
  if (outraAbaRespondeu || ultimoSinalMs === null) return false
  const idade = agoraMs - ultimoSinalMs
  return idade < 0 || idade >= SINAL_VELHO_MS
}

/** Quem já usava o sistema quando a empresa deixou de conservar as sessões não cai no meio do uso. */
export function confirmarSemConferir(): void {
  sessaoConfirmadaNestaPagina = true
  marcarSessaoViva(Date.now())
}

/** Num navegador sem armazenamento, só tocar nele já falha. */
function armazenamento(qual: 'localStorage' | 'sessionStorage'): Storage | null {
  try {
    return globalThis[qual] ?? null
  } catch {
    return null
  }
}

/** Quem acaba de digitar a senha também chama isto: o sinal velho é do uso anterior, não desta entrada. */
export function marcarSessaoViva(
  agora: number,
  local: Pick<Storage, 'setItem'> | null = armazenamento('localStorage'),
  daAba: Pick<Storage, 'setItem'> | null = armazenamento('sessionStorage'),
): void {
  try {
    local?.setItem(CHAVE_DO_SINAL, String(agora))
    daAba?.setItem(CHAVE_DA_ABA, '1')
  } catch {
    // Sem onde guardar, nenhuma conferência encerra esta sessão.
  }
}

function lerUltimoSinal(): number | null {
  try {
    const sinal = Number(armazenamento('localStorage')?.getItem(CHAVE_DO_SINAL))
    return Number.isFinite(sinal) && sinal > 0 ? sinal : null
  } catch {
    return null
  }
}

/** Com um sinal recente, nada do que as outras abas respondam encerra a sessão: a página não espera por elas. */
export const podeSeguirJa = (): boolean =>
  sessaoConfirmadaNestaPagina || !sessaoMorta(false, lerUltimoSinal(), Date.now() + ESPERA_DA_RESPOSTA_MS)

function abrirCanal(): BroadcastChannel | null {
  try {
    return new BroadcastChannel(CANAL)
  } catch {
    return null
  }
}

function perguntarAsOutrasAbas(canal: BroadcastChannel | null): void {
  try {
    canal?.postMessage(PERGUNTA)
  } catch {
    // Sem resposta possível, decide o sinal.
  }
}

/** Cada página que passou segura a sua. O navegador larga-a quando a fecha, e não quando a põe a dormir. */
function segurarTrava(): () => void {
  let soltar = () => {}
  const aberta = new Promise<void>(pronto => {
    soltar = pronto
  })
  // Por http, fora deste computador, não há travas: decidem as respostas e o sinal.
  navigator.locks?.request(TRAVA, { mode: 'shared' }, () => aberta).catch(() => {})
  return soltar
}

/** Quem dorme não responde nem dá sinal. A aba que o navegador tirou da memória, e que agora volta, também não se fechou. */
async function navegadorSegueAberto(voltou: boolean): Promise<boolean> {
  if (!voltou && 'wasDiscarded' in document && document.wasDiscarded) return true
  try {
    const travas = await navigator.locks?.query()
    return !!travas?.held?.some(({ name }) => name === TRAVA)
  } catch {
    return false
  }
}

interface Opcoes {
  agora?: () => number
  aoSeguir?: () => void
  /** A página de um aparelho de uma pessoa só: nunca esteve largada, e responde pelas outras. */
  deUmaPessoaSo?: boolean
}

/**
 * Encerra a sessão de um navegador que foi fechado e reaberto depois; as abas abertas respondem umas pelas outras. Sem
 * `aoEncerrar`, a página fica aberta de qualquer modo, e a que esteve largada não responde por ninguém.
 */
export function vigiarSessaoDoNavegador(
  aoEncerrar: (() => void) | null,
  // Não `Date.now` solto: quem troca o relógio com a página aberta (os percursos) ficaria com sinais do antigo.
  { agora = () => Date.now(), aoSeguir, deUmaPessoaSo = false }: Opcoes = {},
): () => void {
  const canal = abrirCanal()
  let outraAbaRespondeu = false
  canal?.addEventListener('message', ({ data }) => {
    // Duas abas restauradas juntas não podem garantir uma à outra: responde só quem já passou.
    if (data === PERGUNTA && sessaoConfirmadaNestaPagina) canal.postMessage(RESPOSTA)
    if (data === RESPOSTA) outraAbaRespondeu = true
  })

  let soltarTrava = () => {}
  let desistir = () => {}

  function conferir(): void {
    const [abriuEm, ultimoSinal] = [agora(), lerUltimoSinal()]
    outraAbaRespondeu = false
    perguntarAsOutrasAbas(canal)

    // Pela hora da abertura: a aba de trás, ou o computador que adormeceu, decide muito depois.
    const semSinal = () =>
      !sessaoConfirmadaNestaPagina && !deUmaPessoaSo && sessaoMorta(outraAbaRespondeu, ultimoSinal, abriuEm)

    const voltou = saiu
    let desistiu = false
    async function decidir() {
      const largada = semSinal() && !(await navegadorSegueAberto(voltou))
      // Sem o servidor, quem fosse posto para fora não teria como entrar de novo; e um telefone com sinal pode não lhe chegar.
      const encerra = largada && (!aoEncerrar || (await sondarConexao()))
      if (desistiu) return
      if (encerra) return aoEncerrar?.()
      sessaoConfirmadaNestaPagina = true
      marcarSessaoViva(agora())
      soltarTrava = segurarTrava()
      aoSeguir?.()
    }

    let espera: ReturnType<typeof setTimeout> | undefined
    // Só espera quem as outras podem salvar: a que já se mostrou, e adormecesse antes de ter a trava, contaria como fechada.
    if (canal && semSinal()) espera = setTimeout(decidir, ESPERA_DA_RESPOSTA_MS)
    else void decidir()
    desistir = () => {
      desistiu = true
      clearTimeout(espera)
      soltarTrava()
    }
  }

  // Antes de passar, a página não dá sinal: recarregar depressa ressuscitaria uma sessão morta.
  const darSinal = () => {
    if (sessaoConfirmadaNestaPagina) marcarSessaoViva(agora())
  }
  /** O navegador pode guardá-la para o "voltar", e quem volta pode ser a pessoa seguinte neste computador. */
  let saiu = false
  const sair = () => {
    darSinal()
    desistir()
    saiu = true
    sessaoConfirmadaNestaPagina = false
  }
  const voltar = () => {
    if (saiu) conferir()
    saiu = false
  }
  const pulso = setInterval(darSinal, INTERVALO_DO_SINAL_MS)
  window.addEventListener('pagehide', sair)
  window.addEventListener('pageshow', voltar)
  document.addEventListener('visibilitychange', darSinal)
  conferir()

  return () => {
    desistir()
    clearInterval(pulso)
    window.removeEventListener('pagehide', sair)
    window.removeEventListener('pageshow', voltar)
    document.removeEventListener('visibilitychange', darSinal)
    canal?.close()
  }
}
