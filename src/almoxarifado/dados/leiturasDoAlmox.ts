import { onde, ordenarPor, type Restricao } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoDosUltimosDias, periodoValido } from '@/data/ui/listas/periodo'
import { diaEmQueFoi } from '../saldos/documentosQueValem'
import type { DocumentoDoAlmoxarifado, EstadoDaRequisicao } from '../tiposDoMaterial'

/** Os documentos que uma tela guarda na memória, para que trocar de período não leia de novo. */
export const DIAS_DA_JANELA = 365

const SEM_FIM: Dia = '9999-12-31'

export const PERIODO_VAZIO: Periodo = { de: '', ate: '' }

const ABERTAS: EstadoDaRequisicao[] = ['aguardando', 'aprovada', 'parcial']

// Um instante começa pelo dia, e nenhuma letra dele passa desta: todo o último dia entra.
const DEPOIS_DE_QUALQUER_HORA = '\uF8FF'

const doPeriodo = ({ de, ate }: Periodo): Restricao[] => [
  onde('quando', '>=', de),
  onde('quando', '<=', ate + DEPOIS_DE_QUALQUER_HORA),
  ordenarPor('quando', 'desc'),
]

// Um período pela metade não lê nada.
export const useDocumentosDoPeriodo = (periodo: Periodo) =>
  useCollection(periodoValido(periodo) ? 'almox_documentos' : semColecao, ...doPeriodo(periodo))

export const useMovimentosDoPeriodo = (periodo: Periodo) =>
  useCollection(periodoValido(periodo) ? 'almox_movimentos' : semColecao, ...doPeriodo(periodo))

export const useRequisicoesDoPeriodo = (periodo: Periodo) =>
  useCollection(periodoValido(periodo) ? 'almox_requisicoes' : semColecao, ...doPeriodo(periodo))

export const useContagensDoPeriodo = (periodo: Periodo) =>
  useCollection(periodoValido(periodo) ? 'almox_contagens' : semColecao, ...doPeriodo(periodo))

export const useContagensAbertas = () => useCollection('almox_contagens', onde('estado', '==', 'aberta'))

export const useRequisicoesAbertas = () => useCollection('almox_requisicoes', onde('estado', 'in', ABERTAS))

export interface DocumentosLidos {
  data: readonly DocumentoDoAlmoxarifado[]
  carregando: boolean
  erro: Error | null
}

export interface JanelaDeDocumentos extends DocumentosLidos {
  janela: Periodo
}

/** O último ano, lido uma vez, e o que for entrando: a janela não anda à meia-noite, nem acaba nela. */
export function useJanelaDeDocumentos(ligada = true): JanelaDeDocumentos {
  const [janela] = useState(() => ({ ...periodoDosUltimosDias(DIAS_DA_JANELA), ate: SEM_FIM }))
  const { data, carregando, erro } = useDocumentosDoPeriodo(ligada ? janela : PERIODO_VAZIO)
  return useMemo(() => ({ data, carregando, erro, janela }), [data, carregando, erro, janela])
}

/** Um período dentro da janela sai do que já se leu; só o que passa dela é lido. */
export function useDocumentosNaJanela(periodo: Periodo, lida: JanelaDeDocumentos): DocumentosLidos {
  const { de, ate } = periodo
  const cabe = de >= lida.janela.de && ate <= lida.janela.ate
  const fora = useDocumentosDoPeriodo(cabe ? PERIODO_VAZIO : periodo)
  const daJanela = useMemo(
    () =>
      cabe && periodoValido({ de, ate })
        ? lida.data.filter(documento => {
            const dia = diaEmQueFoi(documento)
            return dia >= de && dia <= ate
          })
        : [],
    [cabe, de, ate, lida.data],
  )
  return cabe ? { data: daJanela, carregando: lida.carregando, erro: lida.erro } : fora
}
