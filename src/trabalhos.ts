import type { TrabalhosDasSalas } from '@nuvem/servidor/trabalhos/trabalho'

export const trabalhos = import.meta.glob('./*/**/*.trabalho.ts') as TrabalhosDasSalas
