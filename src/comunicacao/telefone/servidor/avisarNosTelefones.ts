import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { AvisoNoTelefone } from '@nuvem/servidor/avisos/push'
import type { Registro } from '@nuvem/servidor/banco'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'

const PESSOAS_POR_CONSULTA = 500
const AO_MESMO_TEMPO = 20

type Assinante = Registro<Aparelho> & { fcmToken: string; fcmSessao: string }

const recebe = (aparelho: Registro<Aparelho>): aparelho is Assinante =>
  !!aparelho.fcmToken && !!aparelho.fcmSessao && !aparelho.bloqueado && aparelho.sessaoEncerradaPor !== 'saiu'

async function assinantesEntre({ banco }: Pick<Meios, 'banco'>, ambiente: string, uids: readonly string[]) {
  const [aparelhos, usuarios] = await Promise.all([
    banco.buscar<Aparelho>(caminhoDaColecao(ambiente, 'aparelhos'), { filtros: [['usuarioUid', 'in', uids]] }),
    banco.buscar<PerfilDeUsuario>(caminhoDaColecao(ambiente, 'usuarios'), { filtros: [[CAMPO_ID, 'in', uids]] }),
  ])
  // O telefone de quem se bloqueou continua com ele, até entregar o que tem por mandar.
  const bloqueados = new Set(usuarios.flatMap(({ id, ativo }) => (ativo === false ? id : [])))
  const assinantes = aparelhos.filter(recebe).filter(({ usuarioUid }) => !bloqueados.has(usuarioUid))
  // De um telefone perdido, a pessoa sai trocando a senha noutro: ele mesmo nunca diz que ela saiu.
  const sessoes = await banco.buscar(SESSOES, { filtros: [[CAMPO_ID, 'in', assinantes.map(a => a.fcmSessao)]] })
  const abertas = new Set(sessoes.map(({ id }) => id))
  return assinantes.filter(({ fcmSessao }) => abertas.has(fcmSessao))
}

/** O aparelho pode ter assinado de novo enquanto o aviso ia pela assinatura antiga. */
const esquecerAssinatura = (
  { banco }: Pick<Meios, 'banco'>,
  caminho: `${string}/aparelhos/${string}`,
  fcmToken: string,
) =>
  banco.transacao(async t => {
    if ((await t.ler(caminho))?.fcmToken === fcmToken) t.atualizar(caminho, { fcmToken: null })
  })

/**
 * Mostra o aviso nos aparelhos destas pessoas, também com o sistema fechado, e diz a quantos ele saiu. Quem não deu a
 * permissão não recebe. Nunca lança.
 */
export async function avisarNosTelefones(
  meios: Pick<Meios, 'banco' | 'push' | 'registro'>,
  ambiente: string,
  uids: readonly string[],
  aviso: AvisoNoTelefone,
): Promise<number> {
  const aparelhos = `orgs/${ambiente}/aparelhos` as const
  let saidos = 0
  try {
    const pessoas = [...new Set(uids)]
    const assinantes: Assinante[] = []
    for (let i = 0; i < pessoas.length; i += PESSOAS_POR_CONSULTA)
      assinantes.push(...(await assinantesEntre(meios, ambiente, pessoas.slice(i, i + PESSOAS_POR_CONSULTA))))
    const fila = assinantes.values()
    const mandar = async () => {
      for (const { id, fcmToken } of fila) {
        const desfecho = await meios.push.mandar(fcmToken, aviso)
        if (desfecho === 'saiu') saidos++
        if (desfecho === 'acabou') await esquecerAssinatura(meios, `${aparelhos}/${id}`, fcmToken)
      }
    }
    await Promise.all(Array.from({ length: AO_MESMO_TEMPO }, mandar))
  } catch (erro) {
    meios.registro.error({ erro: rastroDoErro(erro) }, 'os avisos nos telefones falharam')
  }
  return saidos
}
