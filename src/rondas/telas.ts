/*
 * Registers the pages of this area: telas by screen name, publicas by URL path, where :token is
 * the variable part.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * Each import() sits inside a function, so listing a page here does not load its module.
 */
export const sala: Partial<Salas> = {
  telas: {
    escoltas: tela(() => import('./escolta/EscoltasPage'), 'EscoltasPage'),
    'equipe-mapa': tela(() => import('./equipe/EquipeMapaPage'), 'EquipeMapaPage'),
    freelancers: tela(() => import('./equipe/freelancers/FreelancersPage'), 'FreelancersPage'),
    'minha-escolta': tela(() => import('./guarnicao/MinhaEscoltaPage'), 'MinhaEscoltaPage'),
    'minha-ronda': tela(() => import('./fazer/MinhaRondaPage'), 'MinhaRondaPage'),
    rondas: tela(() => import('./acompanhar/RondasPage'), 'RondasPage'),
    'acompanhamento-ao-vivo': tela(() => import('./acompanhar/AcompanhamentoAoVivoPage'), 'AcompanhamentoAoVivoPage'),
  },
  publicas: {
    '/escolta/:token': tela(() => import('./cliente/EscoltaPublicaPage'), 'EscoltaPublicaPage'),
  },
}
