import { memo } from 'react'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { documentosAVencer } from './documentosAVencer'
import type { Agenda } from './useAgenda'

export const AvisoDosDocumentos = memo(
  ({ funcionarios, escalas, hoje }: Pick<Agenda, 'funcionarios' | 'escalas' | 'hoje'>) => {
    const lotados = new Set(escalas.filter(lotacaoEmVigor).map(({ funcionarioId }) => funcionarioId))
    const { impedidos, avisos } = documentosAVencer(
      funcionarios.filter(ficha => lotados.has(ficha.id) && estaAtivaEm(ficha, hoje)),
      hoje,
    )
    if (!avisos.length) return null
    return (
      <AlertaRecolhivel
        tom={impedidos.size ? 'grave' : 'atencao'}
        titulo={pluralizar(avisos.length, 'documento vencido ou vencendo', 'documentos vencidos ou vencendo')}
        resumo={
          impedidos.size > 0 &&
          pluralizar(impedidos.size, 'pessoa não pode assumir o posto', 'pessoas não podem assumir o posto')
        }
      >
        <div className="max-h-64 overflow-y-auto text-sm">
          <ListaLonga itens={avisos} idDe={({ funcionarioId, doc }) => `${funcionarioId} ${doc}`} alturaDoItem={24}>
            {({ nome, doc, validade, vencido }) => (
              <p className="py-0.5">
                <span className="font-medium">{nome}</span> — {doc} {vencido ? 'venceu' : 'vence'} em {diaBr(validade)}
              </p>
            )}
          </ListaLonga>
        </div>
      </AlertaRecolhivel>
    )
  },
)
