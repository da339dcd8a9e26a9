/*
 * Hosts the five tabs and owns what they share: the settings draft, the team and the recent
 * reports. Because the draft lives here and not in a tab, switching tabs does not lose unsaved
 * changes. The tabs appear only when the settings, the team and the reports have all loaded
 * without error. Two tabs edit the draft through callbacks and the save bar stores it; the job
 * base saves by itself in its own window.
 */
import { onde } from '@nuvem/cliente/banco'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { SETORES } from '../setores'
import { AbaBaseDeCargos } from './AbaBaseDeCargos'
import { AbaHistorico } from './AbaHistorico'
import { AbaOrientacoes } from './AbaOrientacoes'
import { AbaSetores } from './AbaSetores'
import { AbaVisao } from './AbaVisao'
import { useAjustesDoGestor } from './useAjustesDoGestor'
import { useEquipeDoGestor } from './useEquipeDoGestor'

const ABAS = {
  visao: 'Visão geral',
  setores: 'Setores',
  base: 'Base de cargos',
  orientacoes: 'Orientações da casa',
  historico: 'Histórico',
}

/**
 * Reaches back by calendar months from today, so the overview's "last run" is also limited to this
 * span.
 */
const MESES_DO_HISTORICO = 3

export function GestorIaPage() {
  const [aba, mudarAba] = useVistaDaTela('aba', ABAS)
  const { gravar, gravando } = useGravacao()
  const ajustes = useAjustesDoGestor()
  // The rest of the hook's result carries its loading state, passed on below to be merged with the
  // other two readings.
  const { equipe, ...daEquipe } = useEquipeDoGestor()
  const escritos = useCollection('gestor_relatorios', onde('dia', '>=', somarMeses(hoje(), -MESES_DO_HISTORICO)))
  // Newest first, which AbaVisao depends on to find each sector's last run. toSorted returns a new
  // array and leaves the collection's data as it was.
  const relatorios = escritos.data.toSorted((a, b) => (a.em < b.em ? 1 : -1))
  const { carregando, erro } = estadoDasLeituras(ajustes, daEquipe, escritos)
  // guardado is what is stored and form is the draft. The overview gets the first, the editing
  // tabs the second. While alterado is true the save bar stays on every tab, so a change made in
  // "Setores" can still be saved from "Histórico".
  const { form, guardado, alterado } = ajustes
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Olha os registros de cada setor, cobra quem resolve e escreve o que pede atenção." />
      <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={mudarAba} />
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {carregando && <Esqueleto linhas={4} altura="h-28" />}
      {!carregando && !erro && (
        <>
          {aba === 'visao' && <AbaVisao setores={guardado.setores} equipe={equipe} relatorios={relatorios} />}
          {aba === 'setores' && <AbaSetores {...ajustes} equipe={equipe} />}
          {aba === 'base' && <AbaBaseDeCargos />}
          {aba === 'orientacoes' && (
            <AbaOrientacoes setores={SETORES} priv={form.privada} mudarPriv={ajustes.mudarPriv} />
          )}
          {aba === 'historico' && <AbaHistorico relatorios={relatorios} />}
          {(alterado || aba === 'setores' || aba === 'orientacoes') && (
            <div className="sticky bottom-0 z-10 px-4 pb-4 sm:px-5 sm:pb-5">
              <BarraDeSalvar
                rotulo="Salvar"
                mudou={alterado}
                salvando={gravando}
                podeGravar
                aoSalvar={() => gravar(ajustes.salvar, 'salvar o Gestor')}
                aoDescartar={ajustes.descartar}
              />
            </div>
          )}
        </>
      )}
    </Pagina>
  )
}
