/*
 * Marks the requested rubrics as checked, after validating each row as it is stored and for its
 * own start month. A row that fails keeps its state and comes back with the joined reasons.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { codigosPedidos, paraCadaRubrica } from '@/convencoes/rubricas/servidor/emLote'
import { naTabelaDaEmpresa } from '@/convencoes/rubricas/servidor/tabelaDaEmpresa'
import { validarRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { umId } from '@/data/servidor/umId'

export default acaoDoEsocial({
  entrada: z.object({ empresaId: umId, codigos: codigosPedidos }),
  executar: ({ empresaId, codigos }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela =>
      paraCadaRubrica(tabela, codigos, linha => {
        const validada = validarRubrica(linha.dados, { iniValid: linha.iniValid, ideTabRubr: linha.dados.ideTabRubr })
        if (!validada.ok) return { motivo: validada.motivos.join(' ') }
        // Checking again leaves the first date in place and writes nothing.
        if (!linha.conferidaEm) tabela.guardar({ ...linha, conferidaEm: tabela.agora })
        return null
      }),
    ),
})
