import { novoId } from '@nuvem/comum/caminhos'
import { ehMapa } from '@nuvem/comum/valores'
import { useEffect, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { descartarDaFila, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { fotoParaAFila, momentoNoNome } from '@/data/fotos/lerFoto'
import { rascunhosDoAparelho } from '@/data/offline/rascunhosDoAparelho'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'
import type { FinalidadeDoUso, FormularioDeVistoria } from '../tipos'
import { type CarroDaVistoria, fotosDaVistoria } from './preencher'

interface VistoriaAMeio {
  vistoriaId: string
  /** Quando se mexeu nela pela primeira vez; vazio antes disso. */
  inicioEm: string
  form: FormularioDeVistoria
}

const rascunhos = rascunhosDoAparelho<VistoriaAMeio>(
  'tarvo-vistoria-rascunho:',
  ({ vistoriaId, form }) => typeof vistoriaId === 'string' && !!vistoriaId && ehMapa(form) && ehMapa(form.partes),
)

const porComecar = (form: FormularioDeVistoria): VistoriaAMeio => ({ vistoriaId: novoId(), inicioEm: '', form })

const deQuemAbriu = (finalidade: FinalidadeDoUso | null): boolean =>
  finalidade?.tipo === 'escolta' || finalidade?.tipo === 'rota'

/** A missão e a rota são as de agora, e não as de quando se começou. */
const finalidadeDeAgora = (aoAbrir: FinalidadeDoUso | null, guardada: FinalidadeDoUso | null) =>
  deQuemAbriu(aoAbrir) || deQuemAbriu(guardada) ? aoAbrir : guardada

interface Abertura {
  inicial: FormularioDeVistoria
  orgId: string
  uid: string
  carros: readonly CarroDaVistoria[]
  /** As que esta pessoa já registrou, também as que esperam por sinal. */
  registradas: ReadonlySet<string>
}

/**
 * O que se preenche, guardado no aparelho a cada mudança, por pessoa, carro e tipo. As fotos vão logo para a fila: a
 * página pode cair quando o telefone abre a câmera.
 */
export function useVistoriaAMeio({ inicial, orgId, uid, carros, registradas }: Abertura) {
  const chaveDe = ({ veiculoId, tipo }: FormularioDeVistoria) => [orgId, uid, veiculoId, tipo].join(':')

  /** Levado ou devolvido por outra pessoa, o carro já não é o que se conferiu. */
  const passouPorOutro = ({ form: { veiculoId }, inicioEm }: VistoriaAMeio): boolean => {
    const ultima = carros.find(({ veiculo }) => veiculo.id === veiculoId)?.veiculo.ultimaVistoria
    return !!ultima && ultima.motoristaUid !== uid && ultima.em > inicioEm
  }

  /** O rascunho de uma já registrada só serve se o servidor a recusar, e então ela deixa de estar entre as registradas. */
  function retomar(form: FormularioDeVistoria): VistoriaAMeio {
    const guardada = form.veiculoId ? rascunhos.abrir(chaveDe(form)) : null
    if (!guardada || registradas.has(guardada.vistoriaId) || passouPorOutro(guardada)) return porComecar(form)
    const finalidade = finalidadeDeAgora(form.finalidade, guardada.form.finalidade)
    return { ...guardada, form: { ...guardada.form, finalidade } }
  }

  const [aMeio, setAMeio] = useState(() => retomar(inicial))
  const { vistoriaId, inicioEm, form } = aMeio
  const chave = chaveDe(form)

  useEffect(() => {
    if (aMeio.inicioEm) rascunhos.guardar(chave, aMeio)
  }, [chave, aMeio])

  function desistir() {
    if (!inicioEm) return
    rascunhos.esquecer(chave)
    void descartarDaFila(fotosDaVistoria(form))
  }

  return {
    vistoriaId,
    form,
    mexeu: !!inicioEm,
    mudar: (mudanca: (atual: FormularioDeVistoria) => FormularioDeVistoria) =>
      setAMeio(antes => ({ ...antes, inicioEm: antes.inicioEm || agoraEmISO(), form: mudanca(antes.form) })),
    /** Outro carro, ou outra espécie de vistoria: a que se deixa continua guardada. */
    passarPara: (outro: FormularioDeVistoria) => setAMeio(retomar(outro)),
    /** A mesma vistoria, que afinal é uma devolução, ou uma retirada. */
    trocarTipo(trocado: FormularioDeVistoria) {
      rascunhos.esquecer(chave)
      setAMeio({ ...aMeio, form: trocado })
    },
    recomecar(novo: FormularioDeVistoria) {
      desistir()
      setAMeio(porComecar(novo))
    },
    desistir,
    concluir: () => rascunhos.esquecer(chave),
    fotos: {
      /** Devolve o caminho que a foto vai ter. */
      async tirar(nome: string, arquivo: File): Promise<{ caminho: string; dataUrl: string }> {
        if (!uid) throw new Error('Entre com o seu login para tirar foto.')
        const dataUrl = await fotoParaAFila(arquivo)
        const caminho = caminhoDaFotoDaVistoria(orgId, uid, vistoriaId, `${nome}_${momentoNoNome()}`)
        await guardarFotosNaFila([{ caminho, dataUrl }])
        return { caminho, dataUrl }
      },
      largar: (caminho: string) => void descartarDaFila([caminho]),
    },
  }
}

export type FotosDaVistoria = ReturnType<typeof useVistoriaAMeio>['fotos']
