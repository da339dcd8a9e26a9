import { diaNoFuso } from '@/data/calendario/fuso'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { fichaDerivada } from '../../bens/fichaDerivada'
import { abrirFotoProtegida } from '../../comprovar/confirmacaoNoPapel'
import { lerQuemRecebe } from '../../comprovar/lerQuemRecebe'
import { confirmacaoDoTermo, type QuemRecebeOBem, termoDoBem } from '../../comprovar/termo'
import type { MarcaDe } from '../../dados/useMarcaDaEmpresa'
import type { Ativo, ConfigDoPatrimonio, EventoDoAtivo } from '../../tipos'

interface OndeSeEntregou {
  ativo: Ativo
  eventos: readonly EventoDoAtivo[]
  config: Partial<ConfigDoPatrimonio> | null
}

interface ParaOPapel extends OndeSeEntregou {
  marca: MarcaDoPapel
  /** O que a ficha diz de quem recebeu. */
  pessoa: Omit<QuemRecebeOBem, 'nome'> | null
  foto: string | null
}

/** O termo de uma entrega de antes, com o que ela guardou: o estado do bem é o daquele dia. */
export function termoDaEntregaFeita(
  evento: EventoDoAtivo,
  { ativo, eventos, config, marca, pessoa, foto }: ParaOPapel,
): string {
  const { quando, origem, destino, observacao, assinaturaDataUrl, confirmacaoFacial, fotoComprovacao } = evento
  const ateAli = eventos.filter(e => e.tipo === 'estorno' || e.quando <= quando)
  const passo = { foto, confirmacao: confirmacaoFacial, motivoSemFoto: fotoComprovacao?.motivo }
  return termoDoBem({
    ativo,
    pessoa: { ...pessoa, nome: destino?.nome ?? '' },
    posto: (origem?.tipo === 'posto' && origem.nome) || null,
    condicao: fichaDerivada(ateAli).condicao,
    observacao,
    assinaturaDataUrl,
    entreguePor: evento.registradoPorNome,
    texto: evento.termoTexto ?? config?.termoTexto,
    marca,
    agoraMs: Date.now(),
    recebidoEm: quando,
    confirmacao: confirmacaoDoTermo(passo, !!assinaturaDataUrl),
  })
}

/** A foto pode estar ainda no aparelho de quem a tirou. */
const lerFoto = (caminho: string): Promise<string | null> =>
  abrirFotoProtegida(caminho).catch(erro => {
    console.warn('[patrimônio] o termo sai sem a foto do momento', erro)
    return null
  })

/** Chama-se no clique: a janela se abre antes de qualquer espera. Responde a frase do que não deu certo, ou nulo. */
export async function imprimirTermoDaEntrega(
  evento: EventoDoAtivo,
  { marcaDe, ...onde }: OndeSeEntregou & { marcaDe: MarcaDe },
): Promise<string | null> {
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  const { destino, fotoComprovacao, quando } = evento
  try {
    const [pessoa, foto] = await Promise.all([
      destino?.id ? lerQuemRecebe(destino.id, diaNoFuso(quando)) : null,
      fotoComprovacao?.caminho ? lerFoto(fotoComprovacao.caminho) : null,
    ])
    const marca = marcaDe(pessoa?.empresaId)
    return abrirPapel(termoDaEntregaFeita(evento, { ...onde, marca, pessoa, foto }), 'o termo', janela)
  } catch (erro) {
    janela?.close()
    return `Não consegui montar o termo: ${motivoDoErro(erro)}.`
  }
}
