import { lerDocumento } from '@nuvem/cliente/banco'
import { useEffect } from 'react'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { ajustarCorDoNavegador, aplicarCorDoSistema, lembrarCorDoSistema } from '@/shell/identidade/aplicar'

/** Pinta o portal com a cor da empresa. O escritório a acompanha ao vivo, por um caminho que pesa o que ele pesa. */
export function useCorDaEmpresa(): void {
  useEffect(() => {
    lerDocumento(docDoAmbiente('config', 'layout')).then(
      retrato => {
        const { corDoSistema = null } = retrato.data<{ corDoSistema?: unknown }>() ?? {}
        aplicarCorDoSistema(corDoSistema)
        lembrarCorDoSistema(corDoSistema)
        ajustarCorDoNavegador(corDoSistema)
      },
      erro => console.warn('portal: a cor da empresa não abriu', erro),
    )
  }, [])
}
