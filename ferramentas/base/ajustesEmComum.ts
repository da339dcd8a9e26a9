import { lerEnderecoPublico, lerFuso } from '@nuvem/servidor/ajustes'

// Ajustes que o servidor e a página têm em comum: dizem-se uma vez só, e o que corre das fontes também os vê.
process.env.VITE_AMBIENTE_PADRAO ??= process.env.AMBIENTE_PADRAO ?? ''
process.env.VITE_ENDERECO_PUBLICO ??= lerEnderecoPublico(process.env.ENDERECO_PUBLICO) ?? ''
process.env.VITE_FUSO ??= lerFuso(process.env.FUSO) ?? ''
