import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    sindicatos: tela(() => import('./sindicatos/SindicatosPage'), 'SindicatosPage'),
    contracheques: tela(
      () => import('./contracheques/central/CentralDeContrachequesPage'),
      'CentralDeContrachequesPage',
    ),
    'rubricas-da-empresa': tela(() => import('./rubricas/tela/RubricasDaEmpresaPage'), 'RubricasDaEmpresaPage'),
  },
}
