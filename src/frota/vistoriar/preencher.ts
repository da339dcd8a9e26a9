import { estadoDoVeiculo } from '../regras/frota'
import { modeloDaVistoria } from '../regras/veiculo'
import { vistoriaDoModelo } from '../regras/vistoria'
import type {
  ConfigDaFrota,
  FormularioDeVistoria,
  ModeloDeVistoria,
  ParteDaVistoria,
  PontoNoCarro,
  TipoDeVistoria,
  Veiculo,
  VistoriaAnterior,
} from '../tipos'

/** O carro como este telefone o conhece, e o que se sabia dele antes desta vistoria. */
export interface CarroDaVistoria {
  veiculo: Veiculo
  anterior: VistoriaAnterior | null
}

type Modelos = Pick<ConfigDaFrota, 'modelos' | 'modeloPadraoId'>

/** Recomeça pelo modelo: só o que se escreveu por fora dele fica. */
const recomecar = (
  { observacoes, finalidade }: FormularioDeVistoria,
  { veiculo, anterior }: CarroDaVistoria,
  tipo: TipoDeVistoria,
  modelo: ModeloDeVistoria,
): FormularioDeVistoria => ({
  ...vistoriaDoModelo(modelo, veiculo, tipo, anterior),
  observacoes,
  finalidade: tipo === 'Retirada' ? finalidade : null,
})

/** O carro na rua abre a devolução, e o livre a retirada; a mensal continua mensal. */
export function escolherVeiculoDaVistoria(
  form: FormularioDeVistoria,
  carro: CarroDaVistoria,
  config: Modelos,
  modeloId = '',
): FormularioDeVistoria {
  const naRua = estadoDoVeiculo(carro.veiculo).estado === 'em-uso'
  const trocaDeMaos = naRua ? 'Devolução' : 'Retirada'
  const tipo = modeloId || form.tipo === 'Mensal' ? form.tipo : trocaDeMaos
  const escolhido = config.modelos.find(({ id }) => id === modeloId)
  return recomecar(form, carro, tipo, escolhido ?? modeloDaVistoria(tipo, carro.veiculo, config))
}

/** Para a mensal, ou dela, o que se confere é outro, e a vistoria recomeça. */
export function trocarTipoDaVistoria(
  form: FormularioDeVistoria,
  tipo: TipoDeVistoria,
  carro: CarroDaVistoria | null,
  config: Modelos,
): FormularioDeVistoria {
  if (tipo === form.tipo) return form
  if (carro && (tipo === 'Mensal' || form.tipo === 'Mensal'))
    return recomecar(form, carro, tipo, modeloDaVistoria(tipo, carro.veiculo, config))
  return {
    ...form,
    tipo,
    entrega: tipo === 'Mensal' ? null : form.entrega,
    finalidade: tipo === 'Retirada' ? form.finalidade : null,
  }
}

const SEM_AVARIA: ParteDaVistoria = { situacao: 'ok', avarias: [], observacao: '', fotos: [] }

/** Marcada sem avaria, a parte larga os tipos e o ponto dela; as fotos ficam, que mostram como estava. */
export function mudarParte(
  form: FormularioDeVistoria,
  parteId: string,
  mudanca: Partial<ParteDaVistoria>,
): FormularioDeVistoria {
  const { ponto, ...parte } = { ...(form.partes[parteId] ?? SEM_AVARIA), ...mudanca }
  const mudada: ParteDaVistoria =
    parte.situacao === 'ok' ? { ...parte, avarias: [] } : { ...parte, ...(ponto && { ponto }) }
  return { ...form, partes: { ...form.partes, [parteId]: mudada } }
}

/** A primeira foto de uma parte por conferir já diz que ela tem avaria. */
export const juntarFotoDaParte = (
  form: FormularioDeVistoria,
  parteId: string,
  caminho: string,
  ponto: PontoNoCarro | null = null,
): FormularioDeVistoria => {
  const parte = form.partes[parteId]
  return mudarParte(form, parteId, {
    situacao: parte?.situacao ?? 'avaria',
    fotos: [...(parte?.fotos ?? []), caminho],
    ...(ponto && !parte?.ponto && { ponto }),
  })
}

/** Os caminhos de todas as fotos, na ordem em que se mandam. */
export const fotosDaVistoria = ({
  fotoPainel,
  partes,
}: Pick<FormularioDeVistoria, 'fotoPainel' | 'partes'>): string[] => [
  ...(fotoPainel ? [fotoPainel] : []),
  ...Object.values(partes).flatMap(({ fotos }) => fotos),
]
