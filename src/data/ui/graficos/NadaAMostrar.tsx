/*
 * Centres a fixed message for an empty chart, optionally holding the height given by the caller.
 */
import { corDeApoio, type EstiloDoGrafico } from './estiloDoGrafico'

export const NadaAMostrar = ({ estilo, altura }: { estilo: EstiloDoGrafico; altura?: number }) => (
  <p className="flex items-center justify-center text-center" style={{ color: corDeApoio(estilo), height: altura }}>
    Nada a mostrar ainda
  </p>
)
