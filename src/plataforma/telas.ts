/*
 * Maps the platform's screens, public route, console and support pieces for the shell, pairing a
 * dynamic import with an export name so that a module loads only when its import function is
 * called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    gerador: tela(() => import('./exemplos/GeradorPage'), 'GeradorPage'),
  },
  publicas: {
    '/implantacao/:token': tela(
      () => import('./implantacao/responder/ImplantacaoPublicaPage'),
      'ImplantacaoPublicaPage',
    ),
  },
  lugares: {
    console: tela(() => import('./console/ConsoleDaPlataforma'), 'ConsoleDaPlataforma'),
  },
  pecas: {
    seloDoSuporte: tela(() => import('./suporte/SeloDoAmbienteDeCliente'), 'SeloDoAmbienteDeCliente'),
    portaoDoSuporte: tela(() => import('./suporte/PortaoDoSuporte'), 'PortaoDoSuporte'),
  },
}
