import { CarFront } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { carroDoEndereco } from '../conferir/lerQrDoCarro'
import { comQuemEsta, estadoDoVeiculo, momentoCurto } from '../regras/frota'
import { rotuloDoTipoDeVistoria } from '../regras/vistoria'
import type { TipoDeVistoria } from '../tipos'
import { BotaoDoQrDoCarro } from './BotaoDoQrDoCarro'
import { CarrosPorAbrir, NovaVistoria } from './NovaVistoria'
import { useCarrosDoTelefone } from './useCarrosDoTelefone'

const ehTipo = (valor: string | null): valor is TipoDeVistoria =>
  valor !== null && Object.hasOwn(rotuloDoTipoDeVistoria, valor)

/**
 * Os carros que estão com a pessoa e os botões de quem vai usar outro. Com `carro` no endereço, que é o que a etiqueta do
 * carro traz, abre a vistoria dele; é também por `enderecoDaVistoriaDoCarro` que as outras telas a abrem. `children` são
 * os botões que a tela põe na mesma linha.
 */
export function EntradaDoMotorista({ children }: { children?: ReactNode }) {
  const notify = useToast()
  const { uid } = useAuth()
  const telefone = useCarrosDoTelefone()
  const { carros, erro, semCopia } = telefone
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const [escolhendo, setEscolhendo] = useState(false)
  const veiculos = carros.map(({ veiculo }) => veiculo)
  const pedido = parametros.get('carro') ?? ''
  const tipo = parametros.get('tipo')
  const [aberta, setAberta] = useState({ pedido: '', veiculoId: '' })
  const doEndereco = pedido === aberta.pedido ? null : carroDoEndereco(pedido, telefone)
  // Aberta uma vez, nem o carro que sai da frota nem uma leitura que falhe levam o que já se preencheu.
  if (doEndereco?.veiculo) setAberta({ pedido, veiculoId: doEndereco.veiculo.id })
  else if (!pedido && aberta.pedido) setAberta({ pedido: '', veiculoId: '' })
  const { veiculoId } = aberta

  const abrir = (carro: string) => trocarParametros(comParametros({ carro, tipo: '' }))
  function fechar() {
    setEscolhendo(false)
    trocarParametros(comParametros({ carro: '', tipo: '' }), { replace: true })
  }

  // O endereço pode vir de uma etiqueta de outra empresa, ou de um carro que já saiu da frota.
  const recusa = doEndereco?.motivo ?? ''
  const dizerRecusa = useEffectEvent(() => {
    notify(recusa, 'error')
    fechar()
  })
  useEffect(() => {
    if (recusa) dizerRecusa()
  }, [recusa])

  const preenchendo = escolhendo || !!veiculoId
  if ((semCopia || erro) && !preenchendo)
    return (
      <>
        <CarrosPorAbrir erro={erro} semCopia={semCopia} />
        {children}
      </>
    )
  return (
    <div className="flex flex-wrap items-center gap-2">
      {veiculos.map(veiculo => {
        const estado = estadoDoVeiculo(veiculo)
        return (
          estado.estado === 'em-uso' &&
          estado.comUid === uid && (
            <div
              key={veiculo.id}
              className="flex items-center gap-3 rounded-lg border border-marca-300 bg-marca-50 py-1.5 pr-1.5 pl-3 text-sm max-sm:w-full max-sm:justify-between"
            >
              <span>
                <strong className="tabular-nums">{veiculo.placa}</strong> com {comQuemEsta(veiculo, uid)} desde{' '}
                {momentoCurto(estado.desde)}
              </span>
              <Botao aria-label={`Devolver ${veiculo.placa}`} onClick={() => abrir(veiculo.id)}>
                Devolver
              </Botao>
            </div>
          )
        )
      })}
      <BotaoDoQrDoCarro veiculos={veiculos} aoAchar={abrir} />
      <Botao variante="secundario" icone={<CarFront aria-hidden size={16} />} onClick={() => setEscolhendo(true)}>
        Nova vistoria
      </Botao>
      {children}
      {preenchendo && (
        <NovaVistoria
          key={veiculoId}
          veiculoInicial={veiculoId}
          tipoInicial={ehTipo(tipo) ? tipo : undefined}
          aoFechar={fechar}
          aoRegistrar={fechar}
        />
      )}
    </div>
  )
}
