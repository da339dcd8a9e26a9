/*
 * Reduces a company's S-1000 events to one situation and words the warning shown while that
 * registration is not accepted. situacaoDoS1000 yields the same type that avisoDoS1000 takes as
 * `s1000`, where null means nothing sent and 'aceito' silences the warning.
 */
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../tipos'

/**
 * The order is the rule: the search walks this list and not the events, so a rejected event beside
 * a newer draft gives 'rejeitado'. A situation absent from here comes out as null.
 */
const DO_MAIS_ADIANTADO: readonly SituacaoDoEventoEsocial[] = [
  'aceito',
  'enviado',
  'na_fila',
  'aguardando_dependencia',
  'rejeitado',
  'rascunho',
]

export function situacaoDoS1000(
  eventos: readonly EventoEsocial[],
  ambiente: string | null | undefined,
  jaNoGoverno?: unknown,
): SituacaoDoEventoEsocial | null {
  if (!ambiente) return null
  // The flag counts only in production; in other environments the events alone decide.
  if (ambiente === 'producao' && jaNoGoverno) return 'aceito'
  // Events with zerarRestrita set are S-1000 too, but must not pass for a registration.
  const doAmbiente = eventos.filter(
    e => e.codigo === 'S-1000' && e.ambiente === ambiente && e.entrada?.zerarRestrita !== true,
  )
  return DO_MAIS_ADIANTADO.find(situacao => doAmbiente.some(evento => evento.situacao === situacao)) ?? null
}

export interface AvisoDoS1000 {
  texto: string
  situacao: string
  tom: 'neutro' | 'rascunho' | 'rejeitado' | 'a_caminho'
  rejeitado: boolean
}

const O_CADASTRO = 'O cadastro da empresa no eSocial (S-1000)'
const NADA_ANTES = 'governo não aceita nenhum outro envio desta empresa antes dele — nem a remuneração do mês.'

export function avisoDoS1000({
  ambiente,
  empregador,
}: {
  ambiente?: string | null
  empregador?: { lido: boolean; s1000: SituacaoDoEventoEsocial | null } | null
}): AvisoDoS1000 | null {
  // Until `lido` is true, a null s1000 could just mean "not loaded yet", so nothing is said.
  if (!ambiente || !empregador?.lido || empregador.s1000 === 'aceito') return null
  const { s1000 } = empregador
  const aviso = (tom: AvisoDoS1000['tom'], situacao: string, texto: string) => ({
    texto,
    situacao,
    tom,
    rejeitado: tom === 'rejeitado',
  })
  // Situations outside the list are worded as not sent, matching how situacaoDoS1000 ignores them.
  if (!s1000 || !DO_MAIS_ADIANTADO.includes(s1000))
    return aviso(
      'neutro',
      'não enviado',
      `${O_CADASTRO} ainda não foi enviado neste ambiente. O ${NADA_ANTES} Gere na Central do eSocial, aba Cadastro.`,
    )
  if (s1000 === 'rascunho')
    return aviso('rascunho', 'aguardando aprovação', `${O_CADASTRO} foi gerado e espera aprovação. O ${NADA_ANTES}`)
  if (s1000 === 'rejeitado')
    return aviso(
      'rejeitado',
      'recusado pelo governo',
      `O governo recusou o cadastro da empresa (S-1000). Corrija e reenvie: o ${NADA_ANTES}`,
    )
  // What reaches this point is 'enviado', 'na_fila' or 'aguardando_dependencia'.
  return aviso(
    'a_caminho',
    'a caminho do governo',
    `${O_CADASTRO} está a caminho do governo. Os outros envios saem sozinhos depois que ele for aceito.`,
  )
}
