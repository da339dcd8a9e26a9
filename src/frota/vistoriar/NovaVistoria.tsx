import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { vistoriaEmBranco } from '../regras/vistoria'
import type { FinalidadeDoUso, FormularioDeVistoria, TipoDeVistoria } from '../tipos'
import { FormularioDaVistoria } from './FormularioDaVistoria'
import { escolherVeiculoDaVistoria, trocarTipoDaVistoria } from './preencher'
import { useCarrosDoTelefone } from './useCarrosDoTelefone'

export interface VistoriaRegistrada {
  km: number | null
  fotoPainel: string | null
  em: string
}

export interface PropsDaNovaVistoria {
  veiculoInicial?: string
  tipoInicial?: TipoDeVistoria
  finalidadeInicial?: FinalidadeDoUso | null
  conhecidas?: readonly never[]
  aoFechar: () => void
  /** Chamada também quando a vistoria ficou no aparelho, à espera de sinal. */
  aoRegistrar: (vistoriaId: string, leitura: VistoriaRegistrada) => void
}

type Abertura = Pick<PropsDaNovaVistoria, 'veiculoInicial' | 'tipoInicial' | 'finalidadeInicial'>

/** O tipo que se pediu vale mesmo que o carro esteja noutro estado: quem abriu espera por ele, e a tela diz o que impede. */
function formularioInicial(
  { veiculoInicial, tipoInicial, finalidadeInicial = null }: Abertura,
  { carros, config }: ReturnType<typeof useCarrosDoTelefone>,
): FormularioDeVistoria {
  const emBranco = { ...vistoriaEmBranco(tipoInicial), finalidade: finalidadeInicial }
  const carro = carros.find(({ veiculo }) => veiculo.id === veiculoInicial)
  if (!carro) return emBranco
  const doCarro = escolherVeiculoDaVistoria(emBranco, carro, config)
  if (!tipoInicial || tipoInicial === doCarro.tipo) return doCarro
  const pedido = trocarTipoDaVistoria(doCarro, tipoInicial, carro, config)
  return { ...pedido, finalidade: tipoInicial === 'Retirada' ? finalidadeInicial : null }
}

/** A vistoria que o motorista faz no telefone. Cobre a tela de quem a abre. */
export function NovaVistoria({ aoFechar, aoRegistrar, ...abertura }: PropsDaNovaVistoria) {
  const telefone = useCarrosDoTelefone()
  // Aberta uma vez, uma leitura que falhe não leva o que já se preencheu.
  const [inicial, setInicial] = useState<FormularioDeVistoria | null>(null)
  if (!inicial && !telefone.abrindo && !telefone.semCopia && !telefone.erro)
    setInicial(formularioInicial(abertura, telefone))
  if (inicial)
    return (
      <FormularioDaVistoria
        inicial={inicial}
        carroFixo={!!inicial.veiculoId}
        telefone={telefone}
        aoFechar={aoFechar}
        aoRegistrar={aoRegistrar}
      />
    )
  return (
    <Gaveta aberto titulo="Nova vistoria" largura="max-w-[48rem]" aoFechar={aoFechar}>
      <CarrosPorAbrir {...telefone} />
    </Gaveta>
  )
}

export function CarrosPorAbrir({ erro, semCopia }: Pick<ReturnType<typeof useCarrosDoTelefone>, 'erro' | 'semCopia'>) {
  if (erro) return <ErroComTentar mensagem={`Não consegui abrir os carros da frota: ${motivoDoErro(erro)}.`} />
  if (semCopia)
    return (
      <Aviso>
        Sem internet, e este aparelho ainda não guardou os carros da frota. Abra esta tela uma vez com sinal: depois ela
        funciona também na garagem.
      </Aviso>
    )
  return <Esqueleto />
}
