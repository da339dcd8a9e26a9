/*
 * Hands the application's jobs to the library's worker as it loads.
 */
import { atenderTrabalhos } from '@nuvem/servidor/trabalhos/linha'
import { trabalhos } from '@/trabalhos'

atenderTrabalhos(trabalhos)
