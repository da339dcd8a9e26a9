import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, setItem } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import { posicaoAtual } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { montarDespesaCampo, montarFotoDaDespesaCampo } from './despesaCampo'

const ESPERA_DA_POSICAO_MS = 6_000
const ESPERA_DA_GRAVACAO_MS = 4_000

type Gasto = Omit<Parameters<typeof montarDespesaCampo>[0], 'emISO' | 'geo' | 'qtdFotos'>

/** Responde se o servidor aceitou a tempo; a recusa é lançada. */
async function gravar(gravacao: Promise<unknown>, rotulo: string, oQueSeFazia: string): Promise<boolean> {
  const { sincronizado, rejeitado } = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, rotulo)
  if (!rejeitado) return sincronizado
  throw new Error(`A despesa não foi gravada: ${mensagemDeErro(await gravacao.catch(erro => erro), oQueSeFazia)}`)
}

/** As fotos vão na frente: o financeiro nunca vê a despesa sem o comprovante. Responde o que dizer a quem enviou. */
export async function enviarDespesaCampo(gasto: Gasto, fotos: readonly string[]): Promise<string> {
  const { id } = novoDocumento('despesas_campo')
  const geo = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  const envio = { porUid: gasto.porUid, porNome: gasto.porNome, emISO: agoraEmISO() }
  const valor = formatarCentavos(gasto.valorCentavos)
  for (const dataUrl of fotos) {
    const foto = montarFotoDaDespesaCampo({ ...envio, despesaCampoId: id, dataUrl })
    await gravar(addItem('despesas_campo_fotos', foto), `comprovante de ${valor}`, 'gravar o comprovante')
  }
  const despesa = montarDespesaCampo({ ...gasto, ...envio, geo, qtdFotos: fotos.length })
  return (await gravar(setItem('despesas_campo', id, despesa), `despesa de ${valor}`, 'gravar a despesa'))
    ? 'Despesa enviada para aprovação do financeiro.'
    : 'Despesa registrada — sobe sozinha quando a internet voltar.'
}
