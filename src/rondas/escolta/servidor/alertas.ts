import { recusa } from '@nuvem/comum/erros'
import { somar } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { normalizarAlerta } from '../normalizar'
import { marcarProximaProva } from '../pedidoDeProva'
import type { AlertaDeEscolta, Escolta } from '../tipos'
import type { TipoDeAlerta } from '../vocabulario'
import { abrirEscolta, caminhoDaEscolta } from './abrirEscolta'

const caminhoDoAlerta = (orgId: string, id: string) => `orgs/${orgId}/escoltas_alertas/${id}` as const

/** Do pedido de prova de vida a que ninguém respondeu. */
export const idDoSilencio = ({ id, provaVida }: Pick<Escolta, 'id' | 'provaVida'>): string =>
  `prova-${id}-${provaVida.contagem}`

/** Um alerta por acontecimento: o `id` vem dele, e quem o conta duas vezes não abre dois. Responde se abriu. */
export async function abrirAlerta(
  t: Transacao,
  orgId: string,
  { id, escoltaId, tipo, texto }: Pick<AlertaDeEscolta, 'id' | 'escoltaId' | 'texto'> & { tipo: TipoDeAlerta },
  agora: Date,
): Promise<boolean> {
  const caminho = caminhoDoAlerta(orgId, id)
  if (await t.ler(caminho)) return false
  const alerta: Omit<AlertaDeEscolta, 'id'> = {
    escoltaId,
    tipo,
    texto: texto.slice(0, 500),
    abertoEm: agora.toISOString(),
    assumidoEm: '',
    assumidoPorNome: '',
    encerradoEm: '',
    encerradoPorNome: '',
    motivo: '',
    tempoRespostaS: null,
    nivel: 1,
  }
  t.criar(caminho, alerta)
  t.atualizar(caminhoDaEscolta(orgId, escoltaId), { alertasAbertos: somar(1) })
  return true
}

/** O alerta e a missão, se a central de quem pede a alcança e ele ainda está aberto; nulo, se já se encerrou. */
async function alertaAberto(t: Transacao, ator: Ator, id: string) {
  const guardado = await t.ler<AlertaDeEscolta>(caminhoDoAlerta(ator.orgId, id))
  if (!guardado) throw recusa('Este alerta não existe mais.')
  const alerta = normalizarAlerta(guardado, id)
  const escolta = await abrirEscolta(t, ator, alerta.escoltaId, 'central')
  return alerta.encerradoEm ? null : { alerta, escolta }
}

export async function assumirAlerta(t: Transacao, ator: Ator, id: string, agora: Date): Promise<void> {
  const aberto = await alertaAberto(t, ator, id)
  if (!aberto) throw recusa('Este alerta já foi encerrado.')
  const { alerta } = aberto
  if (alerta.assumidoEm) throw recusa(`${alerta.assumidoPorNome || 'Alguém'} já assumiu este alerta.`)
  t.atualizar(caminhoDoAlerta(ator.orgId, id), {
    assumidoEm: agora.toISOString(),
    assumidoPorNome: ator.nome,
    tempoRespostaS: Math.max(0, Math.round((+agora - Date.parse(alerta.abertoEm)) / 1000)),
  })
}

export async function encerrarAlerta(t: Transacao, ator: Ator, id: string, motivo: string, agora: Date): Promise<void> {
  const aberto = await alertaAberto(t, ator, id)
  if (!aberto) return
  const { alerta, escolta } = aberto
  const { provaVida } = escolta
  t.atualizar(caminhoDoAlerta(ator.orgId, id), {
    encerradoEm: agora.toISOString(),
    encerradoPorNome: ator.nome,
    motivo,
  })
  t.atualizar(caminhoDaEscolta(ator.orgId, alerta.escoltaId), {
    alertasAbertos: somar(-1),
    // A central já soube deles: à espera da resposta que não veio, não se perguntaria mais nada até o fim da viagem.
    ...(id === idDoSilencio(escolta) &&
      provaVida.pendenteDesde && { provaVida: marcarProximaProva(provaVida, +agora) }),
  })
}
