import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'

const NO_ENDERECO = 'checkup'

export interface AbertosNoCheckup {
  aberto: (parte: string, deSempre?: boolean) => boolean
  mudar: (parte: string, abre: boolean, deSempre?: boolean) => void
}

const partesDitas = (endereco: URLSearchParams) => endereco.get(NO_ENDERECO)?.split('.') ?? []

/** O que se abriu e o que se fechou no checkup, no endereço: quem foi corrigir uma pessoa volta à lista como a deixou. */
export function useAbertosNoCheckup(): AbertosNoCheckup {
  const [endereco, trocar] = useParametrosDaUrl()
  const ditas = partesDitas(endereco)
  const aberto = (parte: string, deSempre = false) =>
    ditas.includes(parte) || (deSempre && !ditas.includes(`-${parte}`))
  function mudar(parte: string, abre: boolean, deSempre = false) {
    trocar(
      atuais => {
        const outras = partesDitas(atuais).filter(dita => dita !== parte && dita !== `-${parte}`)
        const novas = abre === deSempre ? outras : [...outras, abre ? parte : `-${parte}`]
        if (novas.length) atuais.set(NO_ENDERECO, novas.join('.'))
        else atuais.delete(NO_ENDERECO)
        return atuais
      },
      { replace: true },
    )
  }
  return { aberto, mudar }
}
