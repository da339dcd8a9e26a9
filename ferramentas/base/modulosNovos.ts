import { vi } from 'vitest'

// A cada arquivo de testes o código da casa nasce de novo, sem os espiões do anterior; só as bibliotecas ficam carregadas.
vi.resetModules()
vi.restoreAllMocks()
