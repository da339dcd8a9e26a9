import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'

export interface QuemConta {
  uid: string
  admin: boolean
}

type Contagem = Pick<ContagemDoAlmoxarifado, 'contaram' | 'linhas' | 'aguardandoAprovacao'>

export const contouNaContagem = ({ contaram }: Pick<Contagem, 'contaram'>, uid: string): boolean =>
  !!contaram?.some(pessoa => pessoa.uid === uid)

/** Quem conta não decide o próprio resultado; um Administrador decide, dizendo por quê. `permissao`: a de ajustar. */
export const podeDecidirContagem = (
  contagem: Pick<Contagem, 'contaram'>,
  { uid, admin }: QuemConta,
  permissao: boolean,
): boolean => admin || (permissao && !contouNaContagem(contagem, uid))

export function avisoDaContagemEmAprovacao(
  { numero, aguardandoAprovacao }: Pick<ContagemDoAlmoxarifado, 'numero' | 'aguardandoAprovacao'>,
  rotuloDaPermissao: string,
): string {
  const contagem = `A contagem${numero ? ` ${numero}` : ''} foi enviada para aprovação`
  const por = aguardandoAprovacao?.porNome ? ` por ${aguardandoAprovacao.porNome}` : ''
  return `${contagem}${por} e não recebe mais números. Quem tem a permissão "${rotuloDaPermissao}" e não contou (ou um Administrador) decide em Almoxarifado → Inventário: conclui e gera o ajuste, devolve para recontar ou cancela.`
}

/** Nulo para quem pode cancelar. */
export function motivoParaNaoCancelarContagem(
  contagem: Contagem,
  usuario: QuemConta,
  permissao: boolean,
  rotuloDaPermissao: string,
): string | null {
  const temNumeros = contagem.linhas.some(({ contado }) => typeof contado === 'number')
  if (!temNumeros && !contagem.aguardandoAprovacao) return null
  if (podeDecidirContagem(contagem, usuario, permissao)) return null
  return contouNaContagem(contagem, usuario.uid)
    ? `Você contou nesta contagem, e quem conta não cancela o próprio resultado (seria outro jeito de recomeçar até bater). Peça a outra pessoa com a permissão "${rotuloDaPermissao}", ou a um Administrador.`
    : `Esta contagem já tem números. Cancelar fica com quem tem a permissão "${rotuloDaPermissao}" (ou com um Administrador): peça a um deles.`
}
