/*
 * Turns a type name and a request into one sent e-mail. The definition is loaded first, then its
 * quem and alcanca must both agree before escrever composes the letter and enviarAvisoOuRecusar
 * sends it or throws.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { enviarAvisoOuRecusar } from './enviarAviso'
import type { PedidoPorTipo, TiposDeEmail } from './tipoDeEmail'

export async function enviarPorTipo(
  tipos: TiposDeEmail,
  { tipo, ...pedido }: PedidoPorTipo & { tipo: string },
  contexto: Contexto,
): Promise<void> {
  // Object.hasOwn keeps a requested name such as 'constructor' from resolving to an inherited
  // member.
  const definicao = Object.hasOwn(tipos, tipo) ? await tipos[tipo]!() : null
  if (!definicao) throw new ErroDaNuvem('invalid-argument', `O sistema não manda e-mails do tipo "${tipo}".`)
  const { aviso, prefixo = tipo, quem, alcanca, escrever } = definicao
  if (!quem(contexto.ator)) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite enviar este e-mail.')
  if (!(await alcanca(pedido, contexto)))
    throw new ErroDaNuvem('permission-denied', 'Este endereço não é de quem deveria receber este e-mail.')
  // Without a prefixo, type 'convite' and referencia '12' give the motivo 'convite:12'.
  await enviarAvisoOuRecusar(contexto, {
    ambiente: contexto.ator.orgId,
    aviso,
    motivo: `${prefixo}:${pedido.referencia}`,
    carta: await escrever(pedido, contexto),
    para: pedido.para,
  })
}
